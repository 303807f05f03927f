import { useAwaitedAnswer } from '@platform/navigation/use_awaited_answer';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { combineLatest, distinctUntilChanged, map, of, switchMap } from 'rxjs';
import { markThreadAsViewed } from '@/actions/local/thread';
import type { OlderPage } from '@/actions/remote/channel_pages';
import { fetchPostThread } from '@/actions/remote/post';
import { markThreadAsRead } from '@/actions/remote/thread_reading';
import { PER_PAGE_DEFAULT } from '@/client/rest/constants';
import { Loading } from '@/components/Loading';
import { PostList } from '@/components/post_list/PostList';
import { OlderPosts } from '@/components/post_list/paging/OlderPosts';
import { usePaging } from '@/components/post_list/paging/use_paging';
import { useNewPost } from '@/components/post_list/use_new_post';
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import type { Database } from '@/database/objects/database';
import { getPostListEdges } from '@/database/operator/posts_in_channel';
import { observeMyChannel } from '@/database/queries/channel';
import { observeConfigValue } from '@/database/queries/config';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { queryPostsChunk, queryPostsInChannel, queryPostsInThread } from '@/database/queries/post';
import { observeThreadById } from '@/database/queries/thread';
import { useServerUrl } from '@/hooks/server_context';
import { useDidUpdate } from '@/hooks/use_did_update';
import { useIsWatched } from '@/hooks/use_is_watched';
import { useFetchingThreadState } from '@/hooks/use_loading_posts';
import { useKept } from '@/hooks/use_store';
import { withObservables } from '@/hooks/with_observables';
import { failedThreads, threadKey, threadsBehind } from '@/state/fetching_thread';
import { serverNow } from '@/state/server_clock';
import { isOnServer } from '@/utils/post/post';
import { isMinimumServerVersion } from '@/utils/server/version';

/** A thread knows of a new reply up to so many milliseconds before its list has it. */
const SHOWN_WITHIN = 500;

interface Props {
  rootPost: PostModel;
  /** Oldest first. */
  replies: PostModel[];
  isCRTEnabled: boolean;
  isFollowing: boolean;
  lastViewedAt: number;
  /** The time of the newest reply according to the server. That reply may not be stored yet. */
  lastReplyAt: number;
  /** How many replies the server has. */
  replyCount: number;
  /** As the server has counted them. 0 as soon as the thread is marked as read. */
  unreadReplies: number;
  /** Whether the thread may have replies though none is stored, and nothing tells of them. */
  mayBeAnswered: boolean;
  canPage: boolean;
}

/** The fetch of the whole thread, apart from the pages that the user scrolls to. */
interface Fetch {
  isFetching: boolean;
  hasFailed: boolean;
}

function ThreadPosts(props: Props) {
  const { rootPost, replies, isCRTEnabled, lastViewedAt } = props;
  const key = threadKey(useServerUrl(), rootPost.id);
  const isFetching = useFetchingThreadState(rootPost.id);
  const [hasFailed] = useKept(failedThreads, key);
  const posts = useMemo(() => [rootPost, ...replies], [rootPost, replies]);
  const { beginsHere, onEndReached, footer } = useOlderReplies(props, { isFetching, hasFailed });
  const { areMissing, header } = useNewestReplies(props, { isFetching, hasFailed });
  const unreadReplies = useMarkingRead(props, { areMissing });
  return (
    <PostList
      {...{ beginsHere, posts, lastViewedAt, unreadReplies, onEndReached, header, footer }}
      channelId={rootPost.channelId}
      disablePullToRefresh={isFetching}
      location={Screens.THREAD}
      rootId={rootPost.id}
      showMoreMessages={isCRTEnabled}
      testID="thread.post_list"
    />
  );
}

/** A thread's first post and its replies. Give it another `key` for another thread. */
export const ThreadPostList = withObservables(
  ['rootPost'],
  ({ database, rootPost }: { database: Database; rootPost: PostModel }) => {
    const { id, channelId } = rootPost;
    const isCRTEnabled = observeIsCRTEnabled(database);
    const thread = observeThreadById(database, id);
    return {
      isCRTEnabled,
      replies: observeReplies(database, id),
      isFollowing: thread.pipe(map((one) => one?.isFollowing ?? false)),
      lastReplyAt: thread.pipe(map((one) => one?.lastReplyAt ?? 0)),
      replyCount: thread.pipe(map((one) => one?.replyCount ?? 0)),
      unreadReplies: thread.pipe(map((one) => one?.unreadReplies ?? 0)),
      lastViewedAt: combineLatest([isCRTEnabled, thread, observeMyChannel(database, channelId)]).pipe(
        map(([isCollapsed, thread, member]) => (isCollapsed ? thread : member)?.viewedAt ?? 0),
        distinctUntilChanged(),
      ),
      mayBeAnswered: isCRTEnabled.pipe(
        switchMap((isCollapsed) => (isCollapsed ? of(false) : observeIsApart(database, rootPost))),
      ),
      canPage: observeConfigValue(database, 'Version').pipe(
        map((version) => isMinimumServerVersion(version ?? '', 6, 7)),
      ),
    };
  },
)(ThreadPosts);

/** Whether a post is older than the channel's newest stretch, which has all replies to its own posts. */
const observeIsApart = (database: Database, { channelId, createAt }: PostModel) =>
  queryPostsInChannel(database, channelId)
    .observeWithColumns(['earliest'])
    .pipe(
      map(([newest]) => !newest || newest.earliest > createAt),
      distinctUntilChanged(),
    );

const observeReplies = (database: Database, rootId: string) =>
  queryPostsInThread(database, rootId, { sorted: true, includeDeleted: true })
    .observeWithColumns(['earliest'])
    .pipe(
      map(([newest]) => newest?.earliest),
      distinctUntilChanged(),
      switchMap((earliest) =>
        earliest === undefined
          ? of([])
          : queryPostsChunk(database, rootId, {
              earliest,
              latest: Number.MAX_SAFE_INTEGER,
              inThread: true,
            }).observe(),
      ),
      map((replies) => replies.toReversed()),
    );

/** What is shown below the newest reply while new ones are being fetched, or when that has failed. */
function useNewestReplies(
  { rootPost: { id, createAt }, replies, lastReplyAt, replyCount, lastViewedAt, unreadReplies, mayBeAnswered }: Props,
  { isFetching, hasFailed }: Fetch,
) {
  const serverUrl = useServerUrl();
  const [wasBehind, setBehind] = useKept(threadsBehind, threadKey(serverUrl, id));
  const stored = replies.filter(isOnServer);
  const newCount = stored.filter((reply) => reply.createAt > lastViewedAt).length;
  // An event may have brought the newest reply, but not those before it. If none is new, the user has been here since.
  const areBetweenMissing = newCount > 0 && newCount < unreadReplies;
  const areAllMissing = mayBeAnswered && !stored.length;
  const isNewestMissing = lastReplyAt > (stored.at(-1)?.createAt ?? createAt);
  // Replies may also have come and been read on another device. Of a long thread, only the newest page must be here.
  const hasGap = stored.length < Math.min(replyCount, PER_PAGE_DEFAULT);
  const isBehind = (isFetching || hasFailed) && (wasBehind || areAllMissing || areBetweenMissing || isNewestMissing);
  useEffect(() => {
    if (!isBehind || wasBehind) return undefined;
    const timer = setTimeout(() => setBehind(true), SHOWN_WITHIN);
    return () => clearTimeout(timer);
  }, [isBehind, wasBehind, setBehind]);
  const isAwaited = isFetching && !replies.length;
  useAwaitedAnswer(isAwaited);
  const header = useMemo(() => {
    if (!hasFailed || !(isBehind || hasGap)) return isAwaited ? SPINNER : null;
    return <OlderPosts hasFailed={!isFetching} onRetry={() => fetchPostThread(serverUrl, id)} />;
  }, [hasFailed, isBehind, hasGap, isAwaited, isFetching, serverUrl, id]);
  return { areMissing: isBehind, header };
}

function useOlderReplies({ replies, canPage }: Props, thread: Fetch) {
  const serverUrl = useServerUrl();
  const oldest = replies.find(isOnServer);
  const { isComplete, hasFailed, loadNow, loadSoon } = usePaging({
    oldestId: oldest?.id ?? '',
    isBusy: thread.isFetching,
    load: async () => (oldest ? loadPage(serverUrl, oldest) : {}),
  });
  useDidUpdate(() => {
    if (hasFailed && !thread.hasFailed) void loadNow(); // the line is better again
  }, [thread.hasFailed]);
  const onEndReached = useCallback(() => canPage && oldest && loadSoon(), [canPage, oldest, loadSoon]);
  const footer = useMemo(
    () => (hasFailed ? <OlderPosts hasFailed onRetry={() => loadNow()} /> : <View style={styles.top} />),
    [hasFailed, loadNow],
  );
  return { beginsHere: isComplete, onEndReached, footer };
}

async function loadPage(serverUrl: string, { id, rootId, createAt }: PostModel): Promise<OlderPage> {
  const options = { perPage: PER_PAGE_DEFAULT, fromPost: id, fromCreateAt: createAt };
  const { error, posts, hasMore } = await fetchPostThread(serverUrl, rootId, { ...options });
  if (error) return { error };
  if (hasMore) return {};
  const replies = posts.filter((post) => post.root_id);
  return { oldestId: replies.length ? getPostListEdges(replies).firstPost.id : id };
}

/**
 * Marks the thread as read, but not before its newest replies have arrived. The line "New messages" doesn't move while
 * the user is reading, only for replies that came while they were away. Returns how many replies were new when the user
 * came: those that are stored or, if older ones are missing, as many as the server has counted. Its number alone may be 0
 * by then, or of before the app was closed.
 */
function useMarkingRead(
  { rootPost: { id }, replies, isCRTEnabled, isFollowing, lastViewedAt, unreadReplies }: Props,
  { areMissing }: { areMissing: boolean },
): number {
  const serverUrl = useServerUrl();
  const isWatched = useIsWatched();
  const keepsRead = isCRTEnabled && isFollowing;
  const hasShown = useRef(false);
  useEffect(() => {
    if (areMissing || hasShown.current) return;
    hasShown.current = true;
    if (keepsRead) void markThreadAsRead(serverUrl, id);
  });

  const [cameAt, setCameAt] = useState(() => serverNow(serverUrl));
  const [counted, setCounted] = useState(unreadReplies);
  const returnedAt = useRef(0);
  useDidUpdate(() => {
    if (isWatched) returnedAt.current = serverNow(serverUrl);
  }, [isWatched]);
  const followReplies = async (knownUntil: number) => {
    const cameWhileAway = ({ createAt }: PostModel) => createAt > knownUntil && createAt < returnedAt.current;
    const isCounted = cameAt === returnedAt.current; // what came meanwhile may arrive bit by bit
    if (!isCounted && replies.some(cameWhileAway)) {
      setCameAt(returnedAt.current);
      setCounted(0);
      await markThreadAsViewed(serverUrl, id);
    }
    await markThreadAsRead(serverUrl, id, { updateLastViewed: false });
  };
  useNewPost(replies, followReplies, { isEnabled: keepsRead && isWatched && !areMissing });
  if (!keepsRead) return 0;
  const stored = replies.filter(({ createAt }) => createAt > lastViewedAt && createAt < cameAt).length;
  return areMissing ? stored : Math.max(counted, stored); // what is missing may belong below the stored ones
}

const styles = StyleSheet.create({ top: { height: 20 }, spinner: { padding: 16 } });

const SPINNER = <Loading containerStyle={styles.spinner} themeColor="centerChannelColor" />;
