import { MarkdownView } from '@/components/markdown/MarkdownView';
import type { MarkdownProps } from '@/components/markdown/markdown_props';
import { getMarkdownBlockStyles, getMarkdownTextStyles } from '@/components/markdown/markdown_styles';
import { Collapsible } from '@/components/post/show_more/Collapsible';
import { Portion } from '@/components/post/show_more/Portion';
import { useTheme } from '@/theme/theme_context';
import { firstPieceOf, MAX_COST, piecesOf } from '@/utils/markdown/drawing_cost';
import { getCardStyles } from './card_styles';

/** Where the texts of a card are shown. Without `imagesMetadata` they have no images. */
export interface CardPlace extends Pick<MarkdownProps, 'channelId' | 'location' | 'imagesMetadata'> {
  /** What the card or its text is within the list. */
  part: string;
}

type Props = CardPlace & { value: string };

export function CardMarkdown({ part, value, ...props }: Props) {
  const theme = useTheme();
  return (
    <Portion part={part} items={piecesOf(value)} costOf={costOfPiece}>
      {(shown) => (
        <MarkdownView
          {...props}
          value={shown.join('')}
          maxCost={shown.length * MAX_COST}
          baseTextStyle={getCardStyles(theme).text}
          blockStyles={getMarkdownBlockStyles(theme)}
          textStyles={getMarkdownTextStyles(theme)}
          disableGallery
        />
      )}
    </Portion>
  );
}

const costOfPiece = () => MAX_COST;

/** A card's main text. If it is too high, only its beginning is shown until it is expanded. */
export const CardText = (props: Props) => (
  <Collapsible part={props.part} share={0.4} text={props.value}>
    <CardMarkdown {...props} />
  </Collapsible>
);

const NO_SCHEMES: readonly string[] = [];

/** Draws a card's title with Markdown, but without mentions, hashtags and links for bare addresses. */
export function CardTitle({ channelId, location, value }: Omit<Props, 'part'>) {
  const theme = useTheme();
  return (
    <MarkdownView
      {...{ channelId, location }}
      value={firstPieceOf(value)}
      autolinkedUrlSchemes={NO_SCHEMES}
      baseTextStyle={getCardStyles(theme).title}
      textStyles={getMarkdownTextStyles(theme)}
      disableAtMentions
      disableChannelLink
      disableGallery
      disableHashtags
    />
  );
}
