import { useAwaitedAnswer } from '@platform/navigation/use_awaited_answer';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { distinctUntilChanged, map } from 'rxjs';
import { noteChannelLeft } from '@/actions/local/channel';
import { loadBefore, loadNewestPage } from '@/actions/remote/channel_pages';
import { markChannelAsRead, unsetActiveChannelOnServer } from '@/actions/remote/channel_switch';
import { PER_PAGE_DEFAULT } from '@/client/rest/constants';
import { Intro } from '@/components/channel/intro/Intro';
import { General, Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { observeMyChannel } from '@/database/queries/channel';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';
import { useDidUpdate } from '@/hooks/use_did_update';
import { useIsWatched } from '@/hooks/use_is_watched';
import { useIsLoadingPosts } from '@/hooks/use_loading_posts';
import { withObservables } from '@/hooks/with_observables';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { isTablet } from '@/utils/device';
import { emptyFunction } from '@/utils/general';
import { isOnServer } from '@/utils/post/post';
import { type ChannelHistory, observeChannelHistory } from './channel_history';
import { PostListView } from './PostList';
import { OlderPosts } from './paging/OlderPosts';
import type { PostWindow, WindowContent } from './paging/post_window';
import { usePaging } from './paging/use_paging';
import { PLACE_KEPT_MS } from './use_kept_place';
import { useNewPost } from './use_new_post';

interface Props {
  channelId: string;
  history: ChannelHistory;
  lastViewedAt: number;
}

function ChannelPosts({ channelId, history: { postWindow, content, ...shown }, lastViewedAt }: Props) {
  const database = useDatabase();
  const { beginsHere, hasFailed, onEndReached, footer } = useHistory(postWindow, content);
  useAwaitedAnswer(!shown.rows.length && !beginsHere && !hasFailed);
  useMarkingRead(channelId, content.posts);

  // `withObservables` unsubscribes while the screen is frozen. This subscription stays, so that the list still shows
  // the same posts afterwards. So does the list of the screen that takes over when the window changes its form.
  useEffect(() => {
    const subscription = observeChannelHistory(database, channelId).subscribe({ error: emptyFunction });
    const wasTablet = isTablet();
    const end = () => subscription.unsubscribe();
    return () => void (isTablet() === wasTablet ? end() : setTimeout(end, PLACE_KEPT_MS));
  }, [database, channelId]);

  return (
    <PostListView
      {...shown}
      {...{ beginsHere, channelId, footer, lastViewedAt, onEndReached }}
      location={Screens.CHANNEL}
      posts={content.posts}
      showMoreMessages
      testID="channel.post_list"
    />
  );
}

/** A channel's posts, back to the first one. Pass another `key` for another server or channel. */
export const ChannelPostList = withObservables(['channelId'], ({ database, channelId }) => ({
  history: observeChannelHistory(database, channelId),
  lastViewedAt: observeMyChannel(database, channelId).pipe(
    map((member) => member?.viewedAt ?? 0),
    distinctUntilChanged(),
  ),
}))(ChannelPosts);

/** The most posts that a server gives at once. */
const MOST_PER_PAGE = 200;

/**
 * Loads older posts from the database and, when that has no more, from the server. Tests without screens ask by
 * `openChannelList`: change both.
 */
function useHistory(postWindow: PostWindow, { posts, hasOlder, hasFirst }: WindowContent) {
  const { channelId } = postWindow;
  const serverUrl = useServerUrl();
  const isBusy = useIsLoadingPosts(channelId);
  const oldestId = posts.find(isOnServer)?.id ?? '';
  const database = useDatabase();
  const loadNewest = useCallback(
    () => loadNewestPage(serverUrl, database, channelId),
    [serverUrl, database, channelId],
  );
  const neededNext = useRef(0);
  const loadOlder = () => {
    const perPage = Math.min(Math.max(neededNext.current, General.POST_CHUNK_SIZE), MOST_PER_PAGE);
    neededNext.current = 0;
    return loadBefore(serverUrl, channelId, { postId: oldestId, perPage });
  };
  const { isComplete, hasFailed, loadNow, loadSoon, markFailed } = usePaging({
    oldestId,
    isFirst: hasFirst && oldestId !== '',
    isBusy,
    load: oldestId ? loadOlder : loadNewest,
  });

  const isShort = posts.length < PER_PAGE_DEFAULT;
  const isEmpty = !posts.length;
  const hasAsked = useRef(false);
  const wasEmpty = useRef(isEmpty);
  useEffect(() => {
    // The device has deleted the last posts, and the server may still have some.
    if (isEmpty && !wasEmpty.current) hasAsked.current = false;
    wasEmpty.current = isEmpty;
    if (isBusy || !isShort || hasAsked.current) return;
    hasAsked.current = true;
    // The request that was made when the channel opened has failed after several tries. More of them would only delay
    // the message about it.
    if (!oldestId && EphemeralStoreSingleton.haveMessagesFailedForChannel(serverUrl, channelId)) markFailed();
    else void loadNow(loadNewest);
  }, [isBusy, isEmpty, isShort, oldestId, markFailed, loadNow, loadNewest, serverUrl, channelId]);

  const onEndReached = useCallback(
    (needed = 0) => {
      postWindow.growBeyond(posts.length + needed);
      if (needed) neededNext.current = needed;
      if (!hasOlder && oldestId) loadSoon();
    },
    [postWindow, hasOlder, oldestId, posts.length, loadSoon],
  );

  const beginsHere = !hasOlder && isComplete;
  const footer = useMemo(
    () =>
      beginsHere ? <Intro channelId={channelId} /> : <OlderPosts hasFailed={hasFailed} onRetry={() => loadNow()} />,
    [beginsHere, channelId, hasFailed, loadNow],
  );
  return { beginsHere, hasFailed, onEndReached, footer };
}

function useMarkingRead(channelId: string, posts: readonly PostModel[]) {
  const serverUrl = useServerUrl();
  const isWatched = useIsWatched();
  const [isTelling, setIsTelling] = useState(false);
  const markRead = () => {
    setIsTelling(true);
    void markChannelAsRead(serverUrl, channelId).then(() => setIsTelling(false));
  };
  // Posts that arrive during the request are marked as read afterwards, with a single request.
  useNewPost(posts, () => isWatched && markRead(), { isEnabled: !isTelling });
  const leave = useCallback(() => {
    void noteChannelLeft(serverUrl, channelId);
    void unsetActiveChannelOnServer(serverUrl);
  }, [serverUrl, channelId]);
  useDidUpdate(() => {
    if (!isWatched) return leave();
    EphemeralStoreSingleton.noteLookAtChannel();
    markRead();
  }, [isWatched]);
  useEffect(() => leave, [leave]);
}
