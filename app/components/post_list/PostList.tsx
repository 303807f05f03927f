import { Platform } from '@platform/react_native/platform';
import { type ReactNode, type RefObject, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ReverseList, type ReverseListHandle } from '@/components/list/ReverseList';
import { partId } from '@/components/part_id';
import type { PostRow } from '@/components/post/post_row';
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { useServerUrl } from '@/hooks/server_context';
import { usePostRows } from '@/hooks/use_post_rows';
import { preparePostList, START_OF_NEW_MESSAGES } from '@/utils/post/post_list';
import { getUserTimezone } from '@/utils/user/user';
import {
  announceViewable,
  estimateHeight,
  findReadingPlace,
  holdsPost,
  type Item,
  keyOfItem,
  VIEWABILITY_CONFIG,
} from './list_items';
import { MoreMessages } from './MoreMessages';
import { type ItemProps, PostListItemView } from './PostListItemView';
import { refreshPosts } from './refresh_posts';
import { ScrollToEndView } from './ScrollToEndView';
import { useNewestEnd } from './use_newest_end';

interface Props extends ItemProps {
  /** Oldest first; in a thread its first post, then the replies. Keep the list for as long as it holds the same. */
  posts: readonly PostModel[];
  channelId: string;
  /** Posts after this time are new. Without it there is no line of new messages. */
  lastViewedAt?: number;
  showMoreMessages?: boolean;
  /** Of a collapsed thread, when it was opened. Without it the banner takes the channel's count. */
  unreadReplies?: number;
  disablePullToRefresh?: boolean;
  /** While the oldest post is near: at each scroll, and when this is another function. */
  onEndReached?: () => void;
  /** Below the newest post. */
  header?: ReactNode;
  /** Above the oldest post. */
  footer?: ReactNode;
}

/** A conversation, the newest post at its lower end. Give it another `key` for another channel or thread. */
export function PostList(props: Props) {
  const rows = usePostRows(props.posts);
  return rows ? <PostListView {...props} rows={rows} /> : <View style={styles.list} />;
}

/** Where the banner would cover the line of new messages. */
const BELOW_BANNER = Platform.OS === 'ios' ? 45 : 0;

/** The same for whoever has read the rows already. */
export function PostListView(props: Props & { rows: readonly PostRow[] }) {
  const { posts, rows, channelId, rootId, location, testID } = props;
  const serverUrl = useServerUrl();
  const list = useRef<ReverseListHandle>(null);
  const [topKey, setTopKey] = useState<string>();
  const [refreshing, setRefreshing] = useState(false);
  const items = useItems(props);
  const render = useItemRenderer(props);
  const end = useNewestEnd(list, location, rows);
  useHighlightInView(list, items, props.highlightedId);

  function onViewable(viewable: Item[]) {
    if (!viewable[0]) return;
    announceViewable(location, viewable);
    setTopKey(keyOfItem(viewable[0]));
  }

  async function refresh() {
    if (props.disablePullToRefresh) return;
    setRefreshing(true);
    await refreshPosts(serverUrl, { location, channelId, rootId, posts });
    setRefreshing(false);
  }

  const scrollToLine = () =>
    list.current?.scrollToKey(START_OF_NEW_MESSAGES, { block: 'start', offset: BELOW_BANNER, animated: true });
  // Until older posts have their rows, the list would take itself for short of them.
  const hasOldest = rows[0]?.post === posts[0];

  return (
    <View style={styles.list} testID={partId(testID, 'flat_list')}>
      <ReverseList
        ref={list}
        data={items}
        estimate={estimateHeight}
        keyOf={keyOfItem}
        render={render}
        onOffset={end.onOffset}
        onOlder={hasOldest ? props.onEndReached : undefined}
        onRefresh={refresh}
        refreshing={refreshing}
        onViewable={onViewable}
        viewability={VIEWABILITY_CONFIG}
      />
      {location !== Screens.PERMALINK && (
        <ScrollToEndView
          isNewMessage={end.isNewMessage}
          location={location}
          onPress={end.scrollToEnd}
          showScrollToEndBtn={end.isFar}
        />
      )}
      {props.showMoreMessages && (
        <MoreMessages
          channelId={channelId}
          unreadReplies={props.unreadReplies}
          place={findReadingPlace(items, topKey)}
          scrollToLine={scrollToLine}
          testID={partId(testID, 'more_messages_button')}
        />
      )}
    </View>
  );
}

function useItems(props: Props & { rows: readonly PostRow[] }): Item[] {
  const { rows, lastViewedAt, shouldShowJoinLeaveMessages: showJoinLeave, header, footer } = props;
  const isThreadScreen = props.location === Screens.THREAD;
  const ofPosts = useMemo(() => {
    const user = rows[0]?.currentUser;
    const reader = { currentUserId: user?.id, currentUsername: user?.username, timezone: getUserTimezone(user) };
    const entries = isThreadScreen ? rows.map(apartFromRoot) : rows;
    return preparePostList(entries, { ...reader, lastViewedAt, showJoinLeave, isThreadScreen });
  }, [rows, lastViewedAt, showJoinLeave, isThreadScreen]);
  return useMemo(
    () => [
      { type: 'edge', value: 'footer', content: footer },
      ...ofPosts,
      { type: 'edge', value: 'header', content: <View style={styles.newestEnd}>{header}</View> },
    ],
    [ofPosts, header, footer],
  );
}

/** The overview stands between a thread's first post and its first reply, which so continues nothing. */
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

/** Once, as soon as the post is listed. */
function useHighlightInView(list: RefObject<ReverseListHandle | null>, items: readonly Item[], postId?: string) {
  const isDone = useRef(false);
  useLayoutEffect(() => {
    const item = postId && !isDone.current && items.find((one) => holdsPost(one, postId));
    if (item) isDone.current = list.current?.scrollToKey(keyOfItem(item)) ?? false;
  }, [list, items, postId]);
}

const styles = StyleSheet.create({
  list: { flex: 1, overflow: 'hidden' },
  newestEnd: { paddingBottom: 8 },
});
