import { distinctUntilChanged, map } from 'rxjs';
import type { Database } from '@/database/objects/database';
import { observePost } from '@/database/queries/post';
import { observeReactionsForPost } from '@/database/queries/reaction';
import { withObservables } from '@/hooks/with_observables';
import { ReactionsView } from './ReactionsView';

/** Shows who has reacted to a post, by emoji. */
export const Reactions = withObservables(
  ['postId'],
  ({ database, postId }: { database: Database; postId: string }) => ({
    channelId: observePost(database, postId).pipe(
      map((post) => (post?.deleteAt ? undefined : post?.channelId)),
      distinctUntilChanged(),
    ),
    reactions: observeReactionsForPost(database, postId).pipe(
      map((reactions) => reactions.toSorted((one, other) => one.createAt - other.createAt)),
    ),
  }),
)(ReactionsView);
