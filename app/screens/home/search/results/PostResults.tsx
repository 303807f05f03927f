/*
 * Shows the found messages as a list with their channels and the matching words marked. The
 * wrapper turns the ids in `order` into posts from the database, and the view adds a count, a
 * footer and the loading of later pages. When a later page arrives, the parent passes a longer
 * `order`, and the wrapper observes the larger set.
 */
import { useCallback, useMemo } from 'react';
import type { PostRow } from '@/components/post/post_row';
import { useChannelLines } from '@/components/post/with_channel/channel_lines';
import { PostWithChannelInfo } from '@/components/post/with_channel/PostWithChannelInfo';
import { PostCollection } from '@/components/post_list/PostCollection';
import { NoResultsWithTerm } from '@/components/search/NoResultsWithTerm';
import { ResultCount } from '@/components/search/ResultCount';
import { Screens } from '@/constants';
import { TabTypes } from '@/constants/search_tabs';
import type { PostModel } from '@/database/models/post';
import type { Database } from '@/database/objects/database';
import { queryPostsById } from '@/database/queries/post';
import { withObservables } from '@/hooks/with_observables';
import { type FetchPage, useLaterPages } from '@/screens/home/post_tab/use_later_pages';
import { patternsOfPosts } from '@/screens/home/search/search_text';

interface Props {
  /** Oldest first. */
  posts: readonly PostModel[];
  /** The ids on the server's first page. */
  first: readonly string[];
  /**
   * Keyed by post id, with lists of terms as values. It comes from the server unchecked, and
   * `patternsOfPosts` drops whatever isn't a list of non-empty strings.
   */
  matches: unknown;
  fetchPage: FetchPage;
  searchValue: string;
}

function PostResultsView({ posts, first, matches, fetchPage, searchValue }: Props) {
  // `posts` holds what the store has for the ids, while `first` is the server's own first page, so
  // the two can differ in length.
  const { hasMore, load, footer } = useLaterPages(posts, { first, fetchPage });
  const channels = useChannelLines(posts);
  // Preparing the patterns once per search gives a post the same list on each render. A new list
  // each time would look like a changed prop to its row.
  const patternsOf = useMemo(() => patternsOfPosts(searchValue, matches), [searchValue, matches]);
  // The function changes only with the channels or the patterns, so a render for another reason,
  // such as a new footer, hands the list the same one.
  const renderPost = useCallback(
    (row: PostRow) => (
      <PostWithChannelInfo
        row={row}
        location={Screens.SEARCH}
        channel={channels.get(row.post.channelId)}
        searchPatterns={patternsOf(row.post.id)}
      />
    ),
    [channels, patternsOf],
  );
  return (
    <PostCollection
      posts={posts}
      location={Screens.SEARCH}
      renderPost={renderPost}
      empty={<NoResultsWithTerm term={searchValue} type={TabTypes.MESSAGES} />}
      ListHeaderComponent={<ResultCount count={posts.length} hasMore={hasMore} />}
      ListFooterComponent={footer}
      onEndReached={load}
      contentContainerStyle={{ paddingTop: 0 }}
      initialNumToRender={5}
      keyboardDismissMode="interactive"
      maxToRenderPerBatch={5}
      scrollEventThrottle={16}
      testID="search_results.post_list.flat_list"
    />
  );
}

/** The messages that were found. They come from the store, so that edits and deletions show here too. */
export const PostResults = withObservables(
  ['order'],
  ({ database, order }: { database: Database; order: string[] }) => ({
    posts: queryPostsById(database, order, 'asc').observe(),
  }),
)(PostResultsView);
