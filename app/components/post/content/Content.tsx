import { MessageAttachments } from '@/components/post/attachment/MessageAttachments';
import { EmbeddedBindings } from '@/components/post/binding/EmbeddedBindings';
import type { PostRow } from '@/components/post/post_row';
import { isYoutubeLink } from '@/utils/url/url';
import { getFirstEmbed } from './embeds';
import { ImagePreview } from './ImagePreview';
import { Opengraph } from './Opengraph';
import { YouTube } from './YouTube';

interface Props {
  row: PostRow;
  isReplyPost: boolean;
  /** The measured width of the post's body, or 0 before that. */
  layoutWidth?: number;
  location: string;
}

/** Draws what is below a post's message: an image, the preview of a link, or the cards of an integration or app. */
export function Content({ row, isReplyPost, layoutWidth, location }: Props) {
  const { id: postId, metadata, props } = row.post;
  const { type, url: link = '' } = getFirstEmbed(metadata) ?? {};
  const place = { isReplyPost, layoutWidth, location, metadata, postId };
  switch (type || 'app_bindings') {
    case 'image':
      return <ImagePreview {...place} link={link} expandedLink={row.expandedLink} />;
    case 'opengraph':
      if (isYoutubeLink(link)) return <YouTube {...{ isReplyPost, layoutWidth, link, metadata }} />;
      return row.showLinkPreviews && props?.remove_link_preview !== 'true' && <Opengraph {...place} link={link} />;
    case 'message_attachment':
      return <MessageAttachments row={row} layoutWidth={layoutWidth} location={location} />;
    case 'app_bindings':
      return <EmbeddedBindings row={row} location={location} />;
    default:
      return null;
  }
}
