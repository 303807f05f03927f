/*
 * Lays out one post of a list from a row that has been read beforehand. The boundary and the
 * markdown scope wrap a frame, which works out the background, the priority, whether the post
 * continues the one above and whether thread details belong on this screen. It then picks a header
 * and a body by the kind of post: written by a person, by the system or by a call. Presses are
 * handled for the frame as a whole, and its first appearance may end a load measurement.
 */
import { memo, useEffect, useMemo } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, type StyleProp, View, type ViewStyle } from 'react-native';
import { CallsCustomMessage, isCallsCustomMessage } from '@/calls/views';
import { MarkdownScopeContext } from '@/components/markdown/markdown_scope';
import { partId } from '@/components/part_id';
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { useServerUrl } from '@/hooks/server_context';
import { usePostRows } from '@/hooks/use_post_rows';
import { PerformanceMetricsManagerSingleton } from '@/managers/performance_metrics';
import { useTheme } from '@/theme/theme_context';
import type { SearchPattern } from '@/utils/markdown/search_patterns';
import { fromAutoResponder, isPostEphemeral, isPostPendingOrFailed, isSystemMessage } from '@/utils/post/post';
import { getUserTimezone } from '@/utils/user/user';
import { Avatar } from './Avatar';
import { Body, type BodyProps } from './body/Body';
import { Header, type HeaderProps } from './header/Header';
import { PreHeader } from './header/PreHeader';
import { PostBoundary } from './PostBoundary';
import { isBySystem, isNamedSystem, postLabel } from './post_author';
import { continuesPrevious, shownPriority } from './post_layout';
import type { PostRow } from './post_row';
import { getPostStyles, LONG_PRESS } from './post_styles';
import { SystemAvatar } from './system/SystemAvatar';
import { SystemHeader } from './system/SystemHeader';
import { SystemMessage } from './system/SystemMessage';
import { Footer } from './thread/Footer';
import { UnreadDot } from './thread/UnreadDot';
import { usePostPresses } from './use_post_presses';

export interface PostViewProps {
  row: PostRow;
  /** The name of the screen whose list contains the post. */
  location: string;
  /** Whether a link has led to this post. */
  highlight?: boolean;
  /**
   * False takes away the background alone: a pinned or saved post keeps the line above it that
   * says so.
   */
  highlightPinnedOrSaved?: boolean;
  /** The id of the first post of the thread on screen. */
  rootId?: string;
  searchPatterns?: readonly SearchPattern[];
  shouldRenderReplyButton?: boolean;
  skipSavedHeader?: boolean;
  skipPinnedHeader?: boolean;
  /** If false, the reactions are hidden too. */
  showAddReaction?: boolean;
  style?: StyleProp<ViewStyle>;
  /** The element's `testID` is this one with a dot and the post's id. */
  testID?: string;
}

/** Draws a post in a list, whose rows were read by `usePostRows`. Must be inside an `ExtraKeyboardProvider`. */
export const PostView = memo(function PostView(props: PostViewProps) {
  // An error boundary catches errors from below it, not its own. The hooks and decisions therefore
  // sit in PostFrame, a child, where a throw costs this one post. PostFrame is also inside the
  // scope provider, so the markdown it draws can read the scope.
  return (
    <PostBoundary row={props.row}>
      <MarkdownScopeContext value={props.row.scope}>
        <PostFrame {...props} />
      </MarkdownScopeContext>
    </PostBoundary>
  );
});

/** Draws a single post, for which it reads the row itself. @public */
export function Post({ post, ...props }: Omit<PostViewProps, 'row'> & { post: PostModel }) {
  // The memo hands usePostRows the same array until the post changes. While there are no rows yet,
  // the fallback leaves row undefined and nothing is drawn.
  const [row] = usePostRows(useMemo(() => [post], [post])) ?? [];
  return row && <PostView {...props} row={row} />;
}

function PostFrame(props: PostViewProps) {
  const { row, location, highlight, highlightPinnedOrSaved = true, showAddReaction = true, testID } = props;
  const { post } = row;
  const styles = getPostStyles(useTheme());
  const intl = useIntl();
  const presses = usePostPresses(row, location, { showAddReaction });
  useEndOfLoad(row, location);

  const isPinned = post.isPinned && !props.skipPinnedHeader;
  const isSaved = row.isSaved && !props.skipSavedHeader;
  const isMarked = isPinned || isSaved;
  // A link’s highlight wins over the mark for pinned or saved posts. With neither, the value is
  // false or undefined, which a style array ignores.
  const background = highlight ? styles.highlight : isMarked && highlightPinnedOrSaved && styles.marked;
  const priority = shownPriority(row, location);
  // A continued post has no avatar or header. As the priority is handed to the header, a post that
  // shows one must never count as continued, even right after another by the same author.
  const isContinued = !priority && continuesPrevious(row);
  // A permalink counts as a thread if it has a rootId. Inside a thread, the footer with the
  // replies and the unread dot are left out, because both depend on the thread set below.
  const isInThread = location === Screens.THREAD || (location === Screens.PERMALINK && Boolean(props.rootId));
  const thread = isInThread ? undefined : row.thread;
  // Here highlight means that the post has some background, so it is also true for a pinned or
  // saved post that no link has led to.
  const slot = { row, location, highlight: Boolean(background), searchPatterns: props.searchPatterns, showAddReaction };

  // Later entries in the style array win: the caller’s style can override the spacing of the post,
  // but not its background or the look while pressed. The delay, style and testID come after the
  // spread presses, so they would replace any of the same name in it.
  return (
    <Pressable
      role="article"
      aria-label={postLabel(intl, row)}
      {...presses}
      delayLongPress={LONG_PRESS}
      style={({ pressed }) => [
        isContinued ? styles.continued : styles.post,
        props.style,
        background,
        pressed && styles.pressed,
      ]}
      testID={partId(testID, post.id)}
    >
      {isMarked && <PreHeader isPinned={isPinned} isSaved={isSaved} />}
      {!isContinued && (
        <>
          <View style={isPostPendingOrFailed(post) ? [styles.avatar, styles.pale] : styles.avatar}>
            {isBySystem(row) ? <SystemAvatar /> : <Avatar row={row} location={location} />}
          </View>
          {drawHeader({ ...props, priority, onLongPress: presses.onLongPress })}
        </>
      )}
      {drawBody(slot)}
      {thread && (thread.replyCount > 0 || thread.isFollowing) && (
        <Footer channelId={post.channelId} location={location} thread={thread} threadId={post.id} />
      )}
      {thread?.isUnread && <UnreadDot />}
    </Pressable>
  );
}

/**
 * This is called as a plain function and just for posts that aren’t continued, so it can’t use
 * hooks: their number would change between renders of PostFrame.
 */
function drawHeader(props: HeaderProps) {
  const { post, currentUser, settings } = props.row;
  if (!isNamedSystem(props.row)) return <Header {...props} />;
  return (
    <SystemHeader
      createAt={post.createAt}
      isEphemeral={isPostEphemeral(post)}
      isMilitaryTime={settings.isMilitaryTime}
      timezone={getUserTimezone(currentUser)}
    />
  );
}

function drawBody(props: BodyProps) {
  const { row, location, highlight } = props;
  const { post } = row;
  // Ephemeral posts and automatic replies may have a system type too, but they go on to the checks
  // below and are drawn like ordinary messages.
  if (isSystemMessage(post) && !isPostEphemeral(post) && !fromAutoResponder(post)) {
    return <SystemMessage row={row} location={location} highlight={highlight} />;
  }
  // A call’s post that has been deleted falls through to Body instead of keeping its call view.
  return isCallsCustomMessage(post) && !post.deleteAt ? <CallsCustomMessage row={row} /> : <Body {...props} />;
}

/** Reports that a channel or thread has loaded, when its newest post appears. */
function useEndOfLoad({ isLastPost }: PostRow, location: string) {
  const serverUrl = useServerUrl();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it only reports when the post first appears.
  useEffect(() => {
    // This runs once per mount. A post that becomes the last one later, without being mounted
    // anew, reports nothing, and neither does a post on a screen such as a permalink.
    if (!isLastPost || (location !== Screens.CHANNEL && location !== Screens.THREAD)) return;
    PerformanceMetricsManagerSingleton.finishLoad(location === Screens.THREAD ? 'THREAD' : 'CHANNEL', serverUrl);
    PerformanceMetricsManagerSingleton.endMetric('mobile_channel_switch', serverUrl);
  }, []);
}
