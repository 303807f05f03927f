import { useCallback, useEffect, useState } from 'react';
import { View } from 'react-native';
import { getPosts } from '@/actions/local/post';
import { fetchPinnedPosts } from '@/actions/remote/post_list';
import { Loading } from '@/components/Loading';
import { PostView } from '@/components/post/PostView';
import type { PostRow } from '@/components/post/post_row';
import { PostCollection } from '@/components/post_list/PostCollection';
import { ServerLoadError } from '@/components/ServerLoadError';
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { observePinnedPostsInChannel } from '@/database/queries/post';
import { useSafeAreaInsets } from '@/hooks/device';
import { useAndroidHardwareBackHandler } from '@/hooks/navigation';
import { useServerUrl } from '@/hooks/server_context';
import { useChannelSubtitle } from '@/hooks/use_channel_subtitle';
import { withObservables } from '@/hooks/with_observables';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { NoPinnedMessages } from './NoPinnedMessages';

interface Props {
  componentId: string;
  channelId: string;
  posts: PostModel[];
}

function PinnedMessagesView({ componentId, channelId, posts }: Props) {
  const styles = getStyleSheet(useTheme());
  const { bottom, left, right } = useSafeAreaInsets();
  const { state, load, isRefreshing, refresh } = usePinnedPostsFetch(channelId, { hasPosts: posts.length > 0 });
  const goBack = useCallback(() => popTopScreen(componentId), [componentId]);
  useAndroidHardwareBackHandler(componentId, goBack);
  useChannelSubtitle(componentId, channelId);
  const empty = {
    loading: <Loading size="large" containerStyle={styles.loading} />,
    loaded: <NoPinnedMessages />,
    failed: <ServerLoadError isOnCenterBg onRetry={load} />,
  };
  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={[styles.screen, { paddingBottom: bottom, paddingLeft: left, paddingRight: right }]}
    >
      <PostCollection
        posts={posts}
        location={Screens.PINNED_MESSAGES}
        renderPost={renderPost}
        empty={empty[state]}
        onRefresh={refresh}
        refreshing={isRefreshing}
        testID="pinned_messages.post_list.flat_list"
      />
    </View>
  );
}

/** The channel's pinned posts: first those that are stored, then also those from the server. */
export const PinnedMessages = withObservables(['channelId'], ({ database, channelId }) => ({
  posts: observePinnedPostsInChannel(database, channelId),
}))(PinnedMessagesView);

function usePinnedPostsFetch(channelId: string, { hasPosts }: { hasPosts: boolean }) {
  const serverUrl = useServerUrl();
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading');
  const [isRefreshing, setIsRefreshing] = useState(false);
  if (hasPosts && state !== 'loaded') setState('loaded');

  const fetchAndTell = useCallback(async () => {
    const { error, order = [] } = await fetchPinnedPosts(serverUrl, channelId);
    if (error) return setState('failed');
    // If the answer has pinned posts, the loading ends when they have reached the list, a moment after being stored.
    const stored = await getPosts(serverUrl, order);
    if (!stored.some(({ isPinned }) => isPinned)) setState('loaded');
  }, [serverUrl, channelId]);

  const load = useCallback(() => {
    setState('loading');
    void fetchAndTell();
  }, [fetchAndTell]);
  useEffect(load, [load]);

  async function refresh() {
    setIsRefreshing(true);
    await fetchAndTell();
    setIsRefreshing(false);
  }

  return { state, load, isRefreshing, refresh };
}

const renderPost = (row: PostRow) => (
  <PostView
    row={row}
    location={Screens.PINNED_MESSAGES}
    highlightPinnedOrSaved={false}
    showAddReaction={false}
    shouldRenderReplyButton={false}
    skipPinnedHeader
    skipSavedHeader
    testID="pinned_messages.post_list.post"
  />
);

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  screen: { backgroundColor: centerChannelBg, flex: 1 },
  loading: { flex: 1, justifyContent: 'center' },
}));
