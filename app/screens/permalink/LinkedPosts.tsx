import { map } from 'rxjs';
import type { PostLocation } from '@/actions/remote/permalink';
import { PostList } from '@/components/post_list/PostList';
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import type { Database } from '@/database/objects/database';
import { queryPostsById } from '@/database/queries/post';
import { ExtraKeyboardProvider } from '@/hooks/extra_keyboard';
import { withObservables } from '@/hooks/with_observables';

interface Props extends PostLocation {
  posts: PostModel[];
  highlightedId: string;
}

const LinkedPostsView = (props: Props) => (
  <ExtraKeyboardProvider>
    <PostList {...props} location={Screens.PERMALINK} highlightPinnedOrSaved={false} testID="permalink.post_list" />
  </ExtraKeyboardProvider>
);

/** The posts around the linked one. A post that is deleted disappears from the list. */
export const LinkedPosts = withObservables(
  ['postIds'],
  ({ database, postIds }: { database: Database; postIds: string[] }) => ({
    posts: queryPostsById(database, postIds, 'asc')
      .observeWithColumns(['delete_at'])
      .pipe(map((posts) => posts.filter(({ deleteAt }) => !deleteAt))),
  }),
)(LinkedPostsView);
