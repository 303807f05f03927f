/*
 * Turns Markdown into nested `Text` without its formatting. The value is parsed into a tree,
 * `tableOf` translates the props into drawing functions, and `renderTree` applies them from the
 * document downwards. Blocks are joined into running text, so `words` and `followsWords` decide
 * where a blank must separate them. Mentions go through `PlainMention`, which puts the found
 * user's display name in place of the typed one.
 */
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { CHANNEL_WIDE_WORD, useMentioned } from '@/components/markdown/AtMention';
import { ChannelMention } from '@/components/markdown/ChannelMention';
import { computeTextStyle, type MarkdownTextStyles } from '@/components/markdown/markdown_styles';
import { type Drawing, type RenderTable, renderTree } from '@/components/markdown/render_tree';
import { ScopedEmoji } from '@/components/markdown/ScopedEmoji';
import { SignedName } from '@/components/markdown/SignedName';
import type { MarkdownNode } from '@/utils/markdown/node';
import { parseMarkdown } from '@/utils/markdown/parse';

export interface RemoveMarkdownProps {
  value: string;
  baseStyle?: StyleProp<TextStyle>;
  textStyle?: MarkdownTextStyles;
  /** Keeps the words of lists, quotes, code blocks, tables and images too. */
  enableAllWords?: boolean;
  /**
   * Draws code spans with `textStyle.code` on top of `baseStyle`. Otherwise they look like the
   * text around them.
   */
  enableCodeSpan?: boolean;
  enableEmoji?: boolean;
  enableChannelLink?: boolean;
  /**
   * Keeps hard breaks as line breaks. Otherwise a blank takes their place, so that the words
   * beside them don't run together.
   */
  enableHardBreak?: boolean;
  enableSoftBreak?: boolean;
}

/**
 * Draws a text without its Markdown, for use inside another text. Lists, quotes, code blocks, tables and images are
 * left out unless `enableAllWords` is set. Whom and what it mentions must be in `MarkdownScopeContext`.
 */
export function RemoveMarkdownView(props: RemoveMarkdownProps) {
  // Parsing and walking the tree both happen within this block. Errors that the created components
  // throw when React renders them later aren't caught here.
  try {
    return renderTree(parseMarkdown(props.value), tableOf(props));
  } catch {
    return <Text>{props.value}</Text>; // it is nested too deeply
  }
}

function tableOf({ baseStyle, textStyle = {}, ...enabled }: RemoveMarkdownProps): RenderTable {
  const asTyped = ({ node }: Drawing) => <Text style={baseStyle}>{node.literal}</Text>;
  // Puts a blank before a block that follows other drawn words. With `enableAllWords` any previous
  // sibling counts; without it, siblings that were left out must not cause a blank at the start.
  const words = ({ node, children }: Drawing) =>
    (enabled.enableAllWords ? node.prev : followsWords(node)) ? <Text> {children()}</Text> : children();
  const nothing = () => null;
  const notInPreviews = enabled.enableAllWords ? words : nothing;
  return {
    text: asTyped,
    hashtag: asTyped,
    latexInline: asTyped,
    paragraph: words,
    heading: words,
    hardBreak: () => (enabled.enableHardBreak ? '\n' : ' '),
    softBreak: () => (enabled.enableSoftBreak ? '\n' : ' '),
    code: enabled.enableCodeSpan
      ? ({ node, context }) => (
          <Text style={computeTextStyle(textStyle, [baseStyle, textStyle.code], context)}>{node.literal}</Text>
        )
      : asTyped,
    emoji: enabled.enableEmoji
      ? ({ node }) => <ScopedEmoji emojiName={node.fields.name ?? ''} literal={node.literal} textStyle={baseStyle} />
      : asTyped,
    channelLink: enabled.enableChannelLink
      ? ({ node, context }) => (
          <ChannelMention
            channelName={node.fields.name ?? ''}
            linkStyle={textStyle.link}
            textStyle={computeTextStyle(textStyle, undefined, context)}
          />
        )
      : asTyped,
    atMention: ({ node, context }) => (
      <PlainMention mentionName={node.fields.name ?? ''} style={computeTextStyle(textStyle, baseStyle, context)} />
    ),
    image: notInPreviews,
    codeBlock: enabled.enableAllWords ? ({ node }) => <Text> {node.literal}</Text> : nothing,
    blockQuote: notInPreviews,
    list: notInPreviews,
    item: words,
    thematicBreak: nothing,
    htmlBlock: nothing,
    htmlInline: nothing,
    table: notInPreviews,
    table_row: words,
    table_cell: words,
  };
}

/**
 * Walks back over siblings that aren't drawn. For a list, a heading, a quote and a paragraph, the
 * heading finds only the list and gets no blank, while the paragraph passes over the quote, finds
 * the heading and gets one.
 */
const followsWords = ({ prev }: MarkdownNode): boolean =>
  prev !== undefined && (prev.kind === 'paragraph' || prev.kind === 'heading' || followsWords(prev));

function PlainMention({ mentionName, style }: { mentionName: string; style: StyleProp<TextStyle> }) {
  const { user, group } = useMentioned(mentionName);
  // The slice below relies on the found name being as long as the part of `mentionName` it stands
  // for: `Ann.` finds `ann`, and `slice(3)` leaves the full stop. The display name may have
  // another length, so it isn't used for this.
  const named = user?.username ?? group?.name ?? CHANNEL_WIDE_WORD.exec(mentionName)?.[0] ?? mentionName;
  // `mentionName` may end with a full stop that belongs to the sentence.
  const trailing = mentionName.slice(named.length);
  return (
    <Text style={style}>
      <Text dir="auto">
        <SignedName sign="@" name={user?.displayName ?? named} />
      </Text>
      {trailing}
    </Text>
  );
}
