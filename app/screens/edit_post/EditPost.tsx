import { distinctUntilChanged, filter, map } from 'rxjs';
import { MAX_MESSAGE_LENGTH_FALLBACK } from '@/constants/post_draft';
import { observeConfigIntValue } from '@/database/queries/config';
import { observeFilesForPost } from '@/database/queries/file';
import { observePost } from '@/database/queries/post';
import { withObservables } from '@/hooks/with_observables';
import { EditPostView } from './EditPostView';

export const EditPost = withObservables(['postId'], ({ database, postId }) => ({
  post: observePost(database, postId).pipe(filter((post) => post !== undefined)), // one that is deleted meanwhile stays here
  maxPostSize: observeConfigIntValue(database, 'MaxPostSize', MAX_MESSAGE_LENGTH_FALLBACK),
  hasFilesAttached: observeFilesForPost(database, postId).pipe(
    map((files) => files.length > 0),
    distinctUntilChanged(),
  ),
}))(EditPostView);
