import { Alert } from 'react-native';
import { postEphemeralCallResponseForContext } from '@/actions/remote/apps';
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { useServerUrl } from '@/hooks/server_context';
import { useAppBinding } from '@/hooks/use_app_binding';
import type { AppCallResponse } from '@/types/app';

interface PlacedPost {
  post: PostModel;
  teamId: string;
  /** The screen that shows the post. */
  location: string;
  /** Whether the app is told the thread beside the post. */
  tellsThread?: boolean;
}

/**
 * Like `useAppBinding`, but for a post. Whoever pressed sees the answer where they pressed: in a channel or a thread as
 * a post, elsewhere in an alert, as errors are everywhere.
 */
export function usePostBinding({ post, teamId, location, tellsThread = true }: PlacedPost) {
  const serverUrl = useServerUrl();
  const alert = (_: AppCallResponse, message: string) => Alert.alert('', message);
  const { id: post_id, channelId: channel_id } = post;
  const thread = post.rootId || post.id;
  const root_id = location === Screens.THREAD ? thread : post.rootId;
  const answer = (response: AppCallResponse, message: string) =>
    postEphemeralCallResponseForContext(serverUrl, response, { message, context: { channel_id, root_id } });
  const isInList = location === Screens.THREAD || location === Screens.CHANNEL;
  const place = { channel_id, team_id: teamId, post_id, root_id: tellsThread ? thread : undefined };
  return useAppBinding(place, { onSuccess: isInList ? answer : alert, onError: alert });
}
