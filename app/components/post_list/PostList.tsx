import { useAwaitedAnswer } from '@platform/navigation/use_awaited_answer';
import { type ReactNode, type RefObject, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { useCallsAdjustment } from '@/calls/views';
import { ReverseList, type ReverseListHandle } from '@/components/list/ReverseList';
import { partId } from '@/components/part_id';
import { useAnotherTryWhenOpened } from '@/components/post/content/missing_pictures';
import type { PostRow } from '@/components/post/post_row';
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { OpenListContext, useOpenList } from '@/hooks/open_list';
import { useServerUrl } from '@/hooks/server_context';
import { usePostRows } from '@/hooks/use_post_rows';
import { t } from '@/i18n/messages';
import { preparePostList } from '@/utils/post/post_list';
import { useAsPosts } from './end_of_posts';
import { FailureLog } from './FailureLog';
import {
  announceViewable,
  estimateHeight,
  holdsPost,
  type Item,
  includesPost,
  keyOfItem,
  VIEWABILITY_CONFIG,
  zoneOf,
} from './list_items';
import { MoreMessages } from './MoreMessages';
import { NewMessageLog } from './NewMessageLog';
import { type ItemProps, PostListItemView } from './PostListItemView';
import { refreshPosts } from './refresh_posts';
import { ScrollToEndView } from './ScrollToEndView';
import { useKeptPlace } from './use_kept_place';
import { useNewestEnd } from './use_newest_end';
import { isOfPosts, useReadingPlace } from './use_reading_place';
import { useWayToLine } from './use_way_to_line';

interface Props extends ItemProps {
  /** Sorted from oldest to newest. Pass the same array while its content is the same. */
  posts: readonly PostModel[];
  channelId: string;
  /** Posts after this time are below a "New Messages" line. If undefined, there is no such line. */
  lastViewedAt?: number;
  showMoreMessages?: boolean;
  /** Whether the oldest of `posts` is the conversation's first one. */
  beginsHere?: boolean;
  /** The unread replies when a collapsed thread was opened. If undefined, `MoreMessages` uses the channel's number. */
  unreadReplies?: number;
  disablePullToRefresh?: boolean;
  /**
   * Is called while the oldest post is near: at each scroll event, and when this function changes. With a number, as many
   * older posts are needed at once.
   */
  onEndReached?: (needed?: number) => void;
  /** Is drawn below the newest post. */
  header?: ReactNode;
  /** Is drawn above the oldest post. */
  footer?: ReactNode;
}

/** The posts of a channel or thread, with the newest at the lower end. Pass another `key` for another one. */
export function PostList(props: Props) {
  const rows = usePostRows(props.posts);
  useAwaitedAnswer(rows?.at(-1)?.post !== props.posts.at(-1));
  return rows ? <PostListView {...props} rows={rows} /> : <View style={styles.list} />;
}

/** Like `PostList`, but for rows that were already read. */
export function PostListView(props: Props & { rows: readonly PostRow[] }) {
  const { posts, rows, channelId, rootId, location, testID } = props;
  const { formatMessage } = useIntl();
  const serverUrl = useServerUrl();
  const view = useRef<ViewInstance>(null);
  const list = useRef<ReverseListHandle>(null);
  const open = useOpenList(`${location} ${rootId || channelId}`, {
    holdsPost: (id) => includesPost(posts, id),
  });
  const [topKey, setTopKey] = useState<string>();
  const [refreshing, setRefreshing] = useState(false);
  const items = useItems(props);
  const render = useItemRenderer(props);
  const end = useNewestEnd(list, location, rows);
  const place = useReadingPlace(items, { topKey, isFar: end.isFar, beginsHere: props.beginsHere });
  useKeptPlace(list, {
    channelId: location === Screens.CHANNEL ? channelId : '',
    topKey: end.isFar ? topKey : undefined,
  });
  useHighlightInView(list, items, props.highlightedId);
  useAsPosts(view);
  useAnotherTryWhenOpened();

  function onViewable(viewable: Item[]) {
    if (!viewable[0]) return;
    announceViewable(location, viewable, items);
    const top = viewable.find(isOfPosts);
    if (top) setTopKey(keyOfItem(top));
  }

  async function refresh() {
    if (props.disablePullToRefresh) return;
    setRefreshing(true);
    await refreshPosts(serverUrl, { location, channelId, rootId, posts });
    setRefreshing(false);
  }

  // Until the oldest posts have rows, the list may seem to be at its end and would ask for more. In a thread, they follow
  // its first post, which is always there.
  const oldest = location === Screens.THREAD ? 1 : 0;
  const onOlder = rows[oldest]?.post === posts[oldest] ? props.onEndReached : undefined;
  const goToLine = useWayToLine(list, { view, hasFirst: place?.hasFirst ?? false, onOlder });

  return (
    <View ref={view} style={styles.list} testID={partId(testID, 'flat_list')}>
      <OpenListContext value={open}>
        <ReverseList
          ref={list}
          label={formatMessage({ id: t('screen.search.header.messages'), defaultMessage: 'Messages' })}
          data={items}
          estimate={estimateHeight}
          keyOf={keyOfItem}
          render={render}
          onOffset={end.onOffset}
          onOlder={onOlder}
          onRefresh={refresh}
          refreshing={refreshing}
          onViewable={onViewable}
          coveredAbove={useCallsAdjustment(serverUrl, channelId)}
          viewability={VIEWABILITY_CONFIG}
        />
      </OpenListContext>
      {location !== Screens.PERMALINK && (
        <>
          <ScrollToEndView
            isNewMessage={end.isNewMessage}
            location={location}
            onPress={end.scrollToEnd}
            showScrollToEndBtn={end.isFar}
          />
          <NewMessageLog rows={rows} />
          <FailureLog />
        </>
      )}
      {props.showMoreMessages && (
        <MoreMessages
          channelId={channelId}
          unreadReplies={props.unreadReplies}
          place={place}
          goToLine={goToLine}
          testID={partId(testID, 'more_messages_button')}
        />
      )}
    </View>
  );
}

function useItems(props: Props & { rows: readonly PostRow[] }): Item[] {
  const { rows, lastViewedAt, shouldShowJoinLeaveMessages: showJoinLeave, header, footer } = props;
  const isThreadScreen = props.location === Screens.THREAD;
  const timezone = zoneOf(rows);
  const ofPosts = useMemo(() => {
    const user = rows[0]?.currentUser;
    const reader = { currentUserId: user?.id, currentUsername: user?.username, timezone };
    const entries = isThreadScreen ? rows.map(apartFromRoot) : rows;
    return preparePostList(entries, { ...reader, lastViewedAt, showJoinLeave, isThreadScreen });
  }, [rows, lastViewedAt, showJoinLeave, isThreadScreen, timezone]);
  return useMemo(
    () => [
      { type: 'edge', value: 'footer', content: footer },
      ...ofPosts,
      { type: 'edge', value: 'header', content: <View style={styles.newestEnd}>{header}</View> },
    ],
    [ofPosts, header, footer],
  );
}

/** `ThreadOverview` is between a thread's first post and its first reply, so that reply needs its own header. */
const apartFromRoot = (row: PostRow, index: number): PostRow =>
  index === 1 ? { ...row, isConsecutivePost: false, isFirstReply: true } : row;

function useItemRenderer(props: ItemProps) {
  const { location, rootId, highlightedId, highlightPinnedOrSaved, shouldShowJoinLeaveMessages, testID } = props;
  const { shouldRenderReplyButton = true } = props;
  return useCallback(
    (item: Item) => (
      <PostListItemView
        {...{ item, location, rootId, highlightedId, highlightPinnedOrSaved, shouldShowJoinLeaveMessages, testID }}
        shouldRenderReplyButton={shouldRenderReplyButton}
      />
    ),
    [
      location,
      rootId,
      highlightedId,
      highlightPinnedOrSaved,
      shouldShowJoinLeaveMessages,
      shouldRenderReplyButton,
      testID,
    ],
  );
}

/** Scrolls to a post once, as soon as it is in the list. */
function useHighlightInView(list: RefObject<ReverseListHandle | null>, items: readonly Item[], postId?: string) {
  const isDone = useRef(false);
  useLayoutEffect(() => {
    const item = postId && !isDone.current && items.find((one) => holdsPost(one, postId));
    if (item) isDone.current = list.current?.scrollToKey(keyOfItem(item)) ?? false;
  }, [list, items, postId]);
}

const styles = StyleSheet.create({
  // With `overflow: 'hidden'` the browser could scroll to the button that waits below the list, and all messages jump.
  list: { contain: 'paint', flex: 1 },
  newestEnd: { paddingBottom: 8 },
});
