/*
 * Draws what stands below a post's header: the message, embedded content, files, and then
 * acknowledgements and reactions. `Body` works out how the post is placed and whether it needs a
 * `View` around it, for a reply bar, a failed post or measuring. The pieces come from plain
 * functions that return nothing for parts the post lacks. A deleted post gets a short notice
 * instead of all pieces.
 */
import { useState } from 'react';
import { type LayoutChangeEvent, View } from 'react-native';
import { PostFiles } from '@/components/file/PostFiles';
import { FormattedText } from '@/components/formatted/FormattedText';
import { JumboEmoji } from '@/components/markdown/JumboEmoji';
import { Acknowledgements } from '@/components/post/acknowledgement/Acknowledgements';
import { AddMembers } from '@/components/post/add_members/AddMembers';
import { Content } from '@/components/post/content/Content';
import type { PostRow } from '@/components/post/post_row';
import { CHIP_GAP } from '@/components/post/post_styles';
import { Reactions } from '@/components/post/reaction/Reactions';
import { Screens } from '@/constants';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { hasJumboEmojiOnly } from '@/utils/emoji/emoji';
import type { SearchPattern } from '@/utils/markdown/search_patterns';
import { isEdited, isPostFailed } from '@/utils/post/post';
import { changeOpacity } from '@/utils/theme/color';
import { Failed, Refusal } from './Failed';
import { Message } from './Message';

export interface BodyProps {
  row: PostRow;
  location: string;
  /** Whether the post has the background of a mention. */
  highlight: boolean;
  searchPatterns?: readonly SearchPattern[];
  showAddReaction: boolean;
}

/** Draws a post without its header. Most posts need no `View` around it. */
export function Body(props: BodyProps) {
  const { row, location } = props;
  const { post, settings } = row;
  const styles = getStyleSheet(useTheme());
  // Stays 0 until the first layout on the saved messages screen, and for good on other screens, so
  // the pieces must accept 0 as "not measured".
  const [layoutWidth, setLayoutWidth] = useState(0);
  const isReplyPost = post.rootId !== '' && !post.deleteAt && location !== Screens.THREAD;
  // Only the bar is dropped on the permalink screen. `isReplyPost` remains true there and is still
  // passed to the pieces.
  const hasReplyBar = isReplyPost && !(settings.isCRTEnabled && location === Screens.PERMALINK);
  const isFailed = isPostFailed(post);
  // In all other lists, the width is calculated from the window's.
  const measuring = location === Screens.SAVED_MESSAGES && {
    onLayout: ({ nativeEvent }: LayoutChangeEvent) => setLayoutWidth(nativeEvent.layout.width),
  };
  const pieces = post.deleteAt ? (
    <FormattedText id={t('post_body.deleted')} defaultMessage="(message deleted)" style={styles.text} />
  ) : (
    drawPieces({ ...props, isReplyPost, layoutWidth, styles })
  );
  if (!hasReplyBar && !isFailed && !measuring) return pieces;
  // `measuring` may be false here, and spreading false adds no props.
  return (
    <View {...measuring} style={[hasReplyBar && styles.reply, isFailed && styles.failed]}>
      {hasReplyBar && <ReplyBar row={row} location={location} />}
      {pieces}
      {isFailed && <Refusal post={post} />}
      {isFailed && <Failed post={post} location={location} />}
    </View>
  );
}

/** The vertical bar beside a reply. The bars of consecutive replies form one line. */
function ReplyBar({ row, location }: Pick<BodyProps, 'row' | 'location'>) {
  const styles = getStyleSheet(useTheme());
  // The highlight needs all three: the row's flag, the setting turned off and the channel screen.
  const isHighlighted = row.highlightReplyBar && !row.settings.isCRTEnabled && location === Screens.CHANNEL;
  // The bar normally reaches 2 above and 4 below the post. The first reply sets the top to 0 and
  // the last one the bottom, so the line ends with the post. A single reply gets both.
  const ends = [row.isFirstReply && styles.firstBar, row.isLastReply && styles.lastBar];
  // The order matters, as later styles override the position and the background colour of `bar`.
  return <View style={[styles.bar, ends, isHighlighted && styles.highlightedBar]} testID="post.reply_bar" />;
}

interface Pieces extends BodyProps {
  isReplyPost: boolean;
  layoutWidth: number;
  styles: ReturnType<typeof getStyleSheet>;
}

/**
 * `Body` calls this as a function and skips it for deleted posts. A hook in here or in the
 * functions it calls directly would therefore change the order of hooks between renders. Hooks
 * belong in the components that are drawn.
 */
function drawPieces(props: Pieces) {
  const { row, location, isReplyPost, layoutWidth } = props;
  const place = { row, location, isReplyPost, layoutWidth };
  return (
    <>
      {drawMessage(props)}
      {hasContent(row) && <Content {...place} />}
      {row.files.length > 0 && <PostFiles {...place} failed={isPostFailed(row.post)} />}
      {drawResponses(props)}
    </>
  );
}

function drawResponses({ row, location, showAddReaction, styles }: Pieces) {
  const asksToAcknowledge =
    row.settings.isPostAcknowledgementEnabled && row.post.metadata?.priority?.requested_ack === true;
  // Without `showAddReaction`, existing reactions are hidden as well.
  const hasReactions = showAddReaction && row.reactions.length > 0;
  // An empty `View` would still take up its margins, 12 + 4 = 16.
  if (!asksToAcknowledge && !hasReactions) return null;
  return (
    <View style={styles.responses}>
      {asksToAcknowledge && <Acknowledgements row={row} location={location} hasReactions={hasReactions} />}
      {hasReactions && <Reactions row={row} location={location} />}
    </View>
  );
}

function drawMessage({ styles, ...props }: Pieces) {
  const { row } = props;
  const { post } = row;
  // This comes first, so such a post never shows its own message text.
  if (row.isPostAddChannelMember) return <AddMembers row={row} location={props.location} />;
  // An empty message gives false, which draws nothing, so a post with only files has no blank text
  // above them.
  if (!isJumboEmoji(row)) return post.message !== '' && <Message {...props} />;
  return <JumboEmoji baseTextStyle={styles.text} isEdited={isEdited(post)} value={post.message} />;
}

/** Whether to draw the message as large emoji. Four blanks at its beginning would make it code. */
const isJumboEmoji = ({ post: { message }, scope }: PostRow) =>
  !/^\s{4}/.test(message) && hasJumboEmojiOnly(message, [...scope.customEmojis.keys()]);

/**
 * Looks at the raw lists, before they are turned into cards. App bindings count only while apps
 * are enabled.
 */
const hasContent = ({ post: { metadata, props }, settings }: PostRow) =>
  hasEntries(metadata?.embeds) ||
  hasEntries(props?.attachments) ||
  (settings.appsEnabled && hasEntries(props?.app_bindings));

/**
 * Props can hold values of any shape, so undefined, an object and an empty array all count as no
 * entries.
 */
const hasEntries = (list: unknown) => Array.isArray(list) && list.length > 0;

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, mentionHighlightBg }) => ({
  reply: { paddingLeft: 10 },
  failed: { minHeight: 26, paddingRight: 34 },
  // Covers the post's padding, so that the bars touch each other.
  bar: {
    backgroundColor: changeOpacity(centerChannelColor, 0.1),
    bottom: -4,
    left: 0,
    position: 'absolute',
    top: -2,
    width: 3,
  },
  firstBar: { top: 0 },
  lastBar: { bottom: 0 },
  highlightedBar: { backgroundColor: mentionHighlightBg },
  text: { ...typography('Body', 100), color: centerChannelColor, fontSize: 15, lineHeight: 20 },
  responses: {
    alignItems: 'center',
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: CHIP_GAP,
    marginBottom: 4,
    marginTop: 12,
  },
}));
