/*
 * Makes sure that a post is in the local database and feeds the edit view from there. `EditPost`
 * looks the post up on mounting and on reconnection, and asks the server only if the lookup finds
 * nothing. `EditStoredPost` observes the stored records and passes them to `EditPostView`, so a
 * fetched post gets to the view through the database and not as a return value.
 */
import { type ComponentProps, useEffect, useEffectEvent } from 'react';
import { distinctUntilChanged, filter, map } from 'rxjs';
import { fetchPostById } from '@/actions/remote/post';
import { MAX_MESSAGE_LENGTH_FALLBACK } from '@/constants/post_draft';
import { observeConfigIntValue } from '@/database/queries/config';
import { observeFilesForPost } from '@/database/queries/file';
import { getPostById, observePost } from '@/database/queries/post';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';
import { useReconnection } from '@/hooks/use_reconnection';
import { withObservables } from '@/hooks/with_observables';
import { EditPostView } from './EditPostView';

const EditStoredPost = withObservables(['postId'], ({ database, postId }) => ({
  post: observePost(database, postId).pipe(filter((post) => post !== undefined)), // one that is deleted meanwhile stays here
  maxPostSize: observeConfigIntValue(database, 'MaxPostSize', MAX_MESSAGE_LENGTH_FALLBACK),
  hasFilesAttached: observeFilesForPost(database, postId).pipe(
    map((files) => files.length > 0),
    distinctUntilChanged(),
  ),
}))(EditPostView);

/** Changes the text of a post. After a new login that isn't stored yet, and comes first. */
export function EditPost(props: ComponentProps<typeof EditStoredPost>) {
  const { postId } = props;
  const database = useDatabase();
  const serverUrl = useServerUrl();
  const load = async () => {
    if (!(await getPostById(database, postId))) await fetchPostById(serverUrl, postId);
  };
  // The effect has no dependencies and runs on mounting; the effect event still gives it the
  // `load` of the latest render.
  const loadNow = useEffectEvent(load);
  useEffect(() => void loadNow(), []);
  useReconnection(load);
  return <EditStoredPost {...props} />;
}
