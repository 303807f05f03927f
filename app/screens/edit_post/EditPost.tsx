import { distinctUntilChanged, map } from 'rxjs';
import { MAX_MESSAGE_LENGTH_FALLBACK } from '@/constants/post_draft';
import type { PostModel } from '@/database/models/post';
import type { Database } from '@/database/objects/database';
import { observeConfigIntValue } from '@/database/queries/config';
import { observeFilesForPost } from '@/database/queries/file';
import { withObservables } from '@/hooks/with_observables';
import { EditPostView } from './EditPostView';

export const EditPost = withObservables([], ({ database, post }: { database: Database; post: PostModel }) => ({
  maxPostSize: observeConfigIntValue(database, 'MaxPostSize', MAX_MESSAGE_LENGTH_FALLBACK),
  hasFilesAttached: observeFilesForPost(database, post.id).pipe(
    map((files) => files.length > 0),
    distinctUntilChanged(),
  ),
}))(EditPostView);
