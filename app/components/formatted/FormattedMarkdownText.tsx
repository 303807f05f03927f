/*
 * Translates a message, parses the result as Markdown and draws the tree as nested texts.
 * `tableOf` supplies the drawing function for each kind of node, and `renderTree` calls these with
 * the node, its context and a function that draws its children. Styles build on the theme's
 * message style unless the caller passes its own.
 */
import { useIntl } from 'react-intl';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { AtMention } from '@/components/markdown/AtMention';
import { MarkdownLink } from '@/components/markdown/MarkdownLink';
import { computeTextStyle, getMarkdownTextStyles } from '@/components/markdown/markdown_styles';
import { type Drawing, type RenderTable, renderTree } from '@/components/markdown/render_tree';
import type { Theme } from '@/constants/preferences';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { parseMarkdown } from '@/utils/markdown/parse';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  id: string;
  defaultMessage: string;
  values?: Record<string, string | number | undefined>;
  style?: StyleProp<TextStyle>;
  /** Also applies to mentions. */
  baseTextStyle?: StyleProp<TextStyle>;
  channelId?: string;
  location?: string;
  onPostPress?: () => void;
}

/**
 * Draws a translated text with simple Markdown: emphasis, code, links and mentions. Mentions show full names only
 * inside a `MarkdownScopeContext` that contains them. May be used inside another text.
 */
export function FormattedMarkdownText({ id, defaultMessage, values, ...props }: Props) {
  const theme = useTheme();
  // The placeholders are filled in before parsing, so Markdown in a value takes effect too: a
  // value of "*Ann*" is drawn with emphasis.
  const document = parseMarkdown(useIntl().formatMessage({ id, defaultMessage }, values));
  // A given style replaces the default one completely, so it must bring its own colour and size.
  return <Text style={props.style ?? getStyleSheet(theme).message}>{renderTree(document, tableOf(props, theme))}</Text>;
}

/**
 * What remains in `mention` after the styles are taken out, such as `channelId` and `onPostPress`,
 * is passed to each `AtMention` as it is.
 */
function tableOf(
  { style, baseTextStyle, ...mention }: Omit<Props, 'id' | 'defaultMessage'>,
  theme: Theme,
): RenderTable {
  const { message, adjacentParagraph } = getStyleSheet(theme);
  const textStyles = getMarkdownTextStyles(theme);
  // Shows the node's source text in the style of its surroundings. HTML therefore appears as
  // written, tags included, and isn't interpreted.
  const asTyped = ({ node, context }: Drawing) => (
    <Text style={computeTextStyle(textStyles, style ?? message, context)}>{node.literal}</Text>
  );
  return {
    text: asTyped,
    channelLink: asTyped,
    emoji: asTyped,
    hashtag: asTyped,
    latexInline: asTyped,
    htmlInline: asTyped,
    htmlBlock: asTyped,
    // Inside a text, a line break is just a character. Soft breaks are kept as well, so a
    // translation's line ends stay visible.
    hardBreak: () => '\n',
    softBreak: () => '\n',
    // Only a paragraph that follows another node gets a wrapper with space above it. A message of
    // one paragraph is drawn directly in the outer text.
    paragraph: ({ node, children }) => (node.prev ? <Text style={adjacentParagraph}>{children()}</Text> : children()),
    code: ({ node, context }) => (
      <Text style={computeTextStyle(textStyles, [message, textStyles.code], context)}>{node.literal}</Text>
    ),
    // One leading "!" is dropped from the destination, so "!/help" opens "/help". A link without a
    // destination gets an empty one.
    link: ({ node, children }) => (
      <MarkdownLink href={node.fields.destination?.replace(/^!/, '') ?? ''}>{children()}</MarkdownLink>
    ),
    atMention: ({ node, context }) => (
      <AtMention
        {...mention}
        mentionName={node.fields.name ?? ''}
        mentionStyle={textStyles.mention}
        textStyle={computeTextStyle(textStyles, baseTextStyle, context)}
      />
    ),
  };
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  message: { ...typography('Body', 200), color: changeOpacity(centerChannelColor, 0.8), lineHeight: 20 },
  adjacentParagraph: { display: 'flex', marginTop: 8 },
}));
