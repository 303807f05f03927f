import { combineLatest, distinctUntilChanged, map, of, switchMap } from 'rxjs';
import { ReverseList } from '@/components/list/ReverseList';
import { PostView } from '@/components/post/PostView';
import type { PostRow } from '@/components/post/post_row';
import { General, Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { queryPostsChunk, queryPostsInChannel } from '@/database/queries/post';
import { usePostRows } from '@/hooks/use_post_rows';
import { withObservables } from '@/hooks/with_observables';
import { NoPosts } from './NoPosts';

function NewestPostsView({ channelId, posts }: { channelId: string; posts: PostModel[] }) {
  // Called before the check for no posts, as hooks must run on every render. Until it returns
  // rows, nothing is drawn.
  const rows = usePostRows(posts);
  if (!posts.length) return <NoPosts channelId={channelId} />;
  return rows && <ReverseList data={rows} estimate={estimate} keyOf={keyOf} render={render} />;
}

/** The last page of a channel. */
export const NewestPosts = withObservables(['channelId'], ({ database, channelId }) => ({
  posts: observeNewestPosts(database, channelId),
}))(NewestPostsView);

/** Oldest first. Collapsed threads keep their replies to themselves. */
function observeNewestPosts(database: Database, channelId: string) {
  // Reduced to the one value that the query needs, so that other changes to the range don't
  // restart it.
  const beginning = queryPostsInChannel(database, channelId)
    .observeWithColumns(['earliest'])
    .pipe(
      map(([newest]) => newest?.earliest),
      distinctUntilChanged(),
    );
  return combineLatest([beginning, observeIsCRTEnabled(database)]).pipe(
    switchMap(([earliest, isCRTEnabled]) => {
      // Without a stored range the list is empty at once, which brings up `NoPosts` and its
      // request.
      if (earliest === undefined) return of([]);
      const page = queryPostsChunk(
        database,
        channelId,
        earliest,
        Number.MAX_SAFE_INTEGER,
        false,
        true,
        General.POST_CHUNK_SIZE,
      );
      return (isCRTEnabled ? page.extend(where('root_id', '')) : page).observe();
    }),
    map((posts) => posts.toReversed()),
  );
}

/** A post gets another id when the server confirms it, and keeps its row. */
const keyOf = ({ post, currentUser }: PostRow) =>
  post.pendingPostId && post.userId === currentUser?.id ? post.pendingPostId : post.id;

/**
 * A guess from the text's length, at 40 characters a line and 20 lines at most. A message of 100
 * characters counts as 3 lines: 6 + 66 = 72 after a post by the same run, otherwise 36 + 66 = 102.
 */
const estimate = ({ post, isConsecutivePost }: PostRow) =>
  (isConsecutivePost ? 6 : 36) + 22 * Math.min(20, Math.ceil(post.message.length / 40));

const render = (row: PostRow) => (
  <PostView row={row} location={Screens.CHANNEL} shouldRenderReplyButton testID="channel.post_list.post" />
);
