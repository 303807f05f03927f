import { type ReactElement, useCallback } from 'react';
import { useIntl } from 'react-intl';
import { type FlatList, StyleSheet } from 'react-native';
import Animated from 'react-native-reanimated';
import { NavHeader } from '@/components/header/NavHeader';
import { Loading } from '@/components/Loading';
import type { PostRow } from '@/components/post/post_row';
import { useChannelLines } from '@/components/post/with_channel/channel_lines';
import { PostWithChannelInfo } from '@/components/post/with_channel/PostWithChannelInfo';
import type { Item } from '@/components/post_list/list_items';
import { PostCollection } from '@/components/post_list/PostCollection';
import { ServerLoadError } from '@/components/ServerLoadError';
import type { Theme } from '@/constants/preferences';
import type { PostModel } from '@/database/models/post';
import { useCollapsibleHeader } from '@/hooks/collapsible_header';
import { belowLargeHeader, TabFrame } from '@/screens/home/TabFrame';
import type { CatalogueText } from '@/utils/server/client_error';
import { type FetchPage, useLaterPages } from './use_later_pages';
import { type FetchPosts, useTabFetch } from './use_tab_fetch';

const AnimatedPostCollection = Animated.createAnimatedComponent(PostCollection);

interface Props {
  /** The tab's name. */
  location: string;
  title: CatalogueText;
  subtitle: CatalogueText;
  /** Oldest first. */
  posts: readonly PostModel[];
  /** Fetches the posts and stores them. */
  fetchPosts: FetchPosts;
  /** Fetches a further page, if the server returns the posts in pages. `fetchPosts` then fetches the first one. */
  fetchPage?: FetchPage;
  empty: ReactElement;
  spinnerColor: keyof Theme;
  skipSavedPostsHighlight?: boolean;
  testID: string;
}

/** A tab with posts from all channels: first the stored ones, then also those from the server. */
export function PostTab({ location, posts, skipSavedPostsHighlight, testID, ...props }: Props) {
  const { formatMessage } = useIntl();
  const { state, order, load, isRefreshing, refresh } = useTabFetch(props.fetchPosts);
  const later = useLaterPages(posts, { first: order, fetchPage: props.fetchPage });
  const header = useCollapsibleHeader<FlatList<Item>>({ isLargeTitle: true });

  const channels = useChannelLines(posts);
  const renderPost = useCallback(
    (row: PostRow) => (
      <PostWithChannelInfo {...{ row, location, skipSavedPostsHighlight }} channel={channels.get(row.post.channelId)} />
    ),
    [channels, location, skipSavedPostsHighlight],
  );

  const empty = {
    loading: <Loading size="large" themeColor={props.spinnerColor} containerStyle={styles.loading} />,
    loaded: props.empty,
    failed: <ServerLoadError isOnCenterBg onRetry={load} />,
  };
  return (
    <TabFrame
      header={
        <NavHeader
          isLargeTitle
          showBackButton={false}
          title={formatMessage(props.title)}
          subtitle={formatMessage(props.subtitle)}
          scrollValue={header.scrollValue}
        />
      }
      headerHeight={header.headerHeight}
      testID={`${testID}.screen`}
    >
      <AnimatedPostCollection
        ref={header.scrollRef}
        {...{ posts, location, renderPost }}
        empty={empty[state]}
        contentContainerStyle={[belowLargeHeader(header), !posts.length && { paddingBottom: header.headerOffset }]}
        ListFooterComponent={later.footer}
        onEndReached={later.load}
        onRefresh={refresh}
        onScroll={header.onScroll}
        progressViewOffset={header.largeHeight}
        refreshing={isRefreshing}
        scrollEventThrottle={16}
        showsVerticalScrollIndicator={false}
        testID={`${testID}.post_list.flat_list`}
      />
    </TabFrame>
  );
}

const styles = StyleSheet.create({ loading: { flex: 1, justifyContent: 'center' } });
