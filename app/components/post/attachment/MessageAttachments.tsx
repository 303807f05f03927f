/*
 * Draws one card for each attachment that `Portion` lets through, weighing them by an estimate of
 * what they cost to draw. In a card, the pretext stands above the box, and the box holds the head,
 * thumbnail, fields, footer, actions and image in this order. The row's key and the card's index
 * form a `part` name, which is extended for the pretext, the fields and the actions. The image's
 * size comes from the post's metadata, not from the attachment.
 */
import { StyleSheet, View } from 'react-native';
import { costOfControl } from '@/components/post/card/CardButton';
import { CardMarkdown, CardText } from '@/components/post/card/CardMarkdown';
import { getCardStyles } from '@/components/post/card/card_styles';
import { keyOfRow, type PostRow } from '@/components/post/post_row';
import { Portion } from '@/components/post/show_more/Portion';
import type { Theme } from '@/constants/preferences';
import { useTheme } from '@/theme/theme_context';
import type { MessageAttachment as Attachment } from '@/types/integration';
import { getImageMetadata } from '@/utils/file/images';
import { getStatusColors } from '@/utils/integration/message_attachment';
import { costOfText } from '@/utils/markdown/drawing_cost';
import { attachmentsOf } from '@/utils/post/post_cards';
import { isValidUrl } from '@/utils/url/url';
import { secureGetFromRecord } from '@/utils/values';
import { AttachmentActions } from './AttachmentActions';
import { AttachmentFields, costOfField } from './AttachmentFields';
import { AttachmentImage } from './AttachmentImage';
import {
  AttachmentAuthor,
  AttachmentFooter,
  AttachmentThumbnail,
  AttachmentTitle,
  THUMBNAIL_SIZE,
} from './AttachmentLines';

interface Props {
  row: PostRow;
  /** The measured width of the post's body, or 0 before that. */
  layoutWidth?: number;
  location: string;
}

/** Draws the attachments that an integration has added to a post. */
export const MessageAttachments = (props: Props) => (
  <Portion part={`${keyOfRow(props.row)} cards`} items={attachmentsOf(props.row.post.props)} costOf={costOfAttachment}>
    {(shown) =>
      shown.map((attachment, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: attachments have no ids.
        <MessageAttachment key={at} {...props} at={at} attachment={attachment} />
      ))
    }
  </Portion>
);

/**
 * A card costs 20 plus its texts, fields and actions. One with just a title and a single field
 * costs 20, the title's cost, and 5 plus the costs of the field's title and value. The lists are
 * replaced with `??` because a default value in the parameter would not cover null.
 */
const costOfAttachment = ({ pretext, author_name, title, text, fields, footer, actions }: Attachment) =>
  20 +
  [pretext, author_name, title, text, footer].reduce((cost, line) => cost + (line ? costOfText(line) : 0), 0) +
  (fields ?? []).reduce((cost, field) => cost + costOfField(field), 0) +
  (actions ?? []).reduce((cost, action) => cost + costOfControl(action), 0);

interface CardProps extends Props {
  /** Its place among the message's cards. */
  at: number;
  attachment: Attachment;
}

function MessageAttachment({ at, attachment, row, layoutWidth, location }: CardProps) {
  const { pretext, author_icon, author_name, title, text, thumb_url = '', fields, footer, image_url = '' } = attachment;
  const { id: postId, channelId, metadata } = row.post;
  const theme = useTheme();
  // The index tells the cards of one post apart, as in "card 0" and "card 1".
  const part = `${keyOfRow(row)} card ${at}`;
  const place = { part, channelId, location, imagesMetadata: metadata?.images };
  // Undefined leaves the border as `getCardStyles` has it.
  const edge = edgeColorOf(attachment, theme);
  // Decides both whether the thumbnail is drawn and whether the head makes room for it, so that an
  // invalid address leaves no gap.
  const hasThumbnail = isValidUrl(thumb_url);
  // Without metadata for this address there is no size to lay the image out with, and it isn't
  // drawn at all.
  const image = image_url ? getImageMetadata(metadata?.images, image_url) : undefined;
  return (
    <>
      {pretext ? (
        <View style={styles.pretext}>
          <CardMarkdown {...place} part={`${part} pretext`} value={pretext} />
        </View>
      ) : null}
      <View style={[getCardStyles(theme).box, edge ? { borderLeftColor: edge } : undefined]} testID="attachment">
        {author_icon || author_name || title || text || hasThumbnail ? (
          <View style={[styles.head, hasThumbnail && styles.besideThumbnail]}>
            <AttachmentAuthor icon={author_icon} link={attachment.author_link} name={author_name} />
            {title ? <AttachmentTitle {...place} link={attachment.title_link} value={title} /> : null}
            {text ? (
              <View style={thumb_url ? styles.clearOfThumbnail : undefined}>
                <CardText {...place} value={text} />
              </View>
            ) : null}
          </View>
        ) : null}
        {hasThumbnail && <AttachmentThumbnail uri={thumb_url} />}
        <AttachmentFields {...place} fields={fields ?? []} />
        {footer ? <AttachmentFooter icon={attachment.footer_icon} text={footer} /> : null}
        <AttachmentActions actions={attachment.actions ?? []} part={`${part} actions`} row={row} />
        {image && <AttachmentImage {...{ layoutWidth, location, postId }} imageMetadata={image} imageUrl={image_url} />}
      </View>
    </>
  );
}

/**
 * A value with "#" is used as it is, and another one is taken as the name of a status colour.
 */
const edgeColorOf = ({ color = '' }: Attachment, theme: Theme) =>
  color.startsWith('#') ? color : secureGetFromRecord(getStatusColors(theme), color);

/**
 * The head must leave room for the absolutely positioned thumbnail. The minimum height of 45 keeps
 * a short head from ending above the picture's lower edge, and the right padding of 45 + 4 = 49
 * keeps the text from running under it.
 */
const styles = StyleSheet.create({
  pretext: { marginTop: 5 },
  head: { gap: 4 },
  besideThumbnail: { minHeight: THUMBNAIL_SIZE, paddingRight: THUMBNAIL_SIZE + 4 },
  clearOfThumbnail: { paddingRight: 12 },
});
