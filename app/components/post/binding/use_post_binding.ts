import { postEphemeralCallResponseForPost } from '@/actions/remote/apps';
import type { PostModel } from '@/database/models/post';
import { useServerUrl } from '@/hooks/server_context';
import { useAppBinding } from '@/hooks/use_app_binding';
import type { AppCallResponse } from '@/types/app';

/** Like `useAppBinding`, but for a post. The app's answers and errors are shown in the post's thread. */
export function usePostBinding({ post, teamId }: { post: PostModel; teamId: string }, rootId?: string) {
  const serverUrl = useServerUrl();
  const tell = (response: AppCallResponse, message: string) =>
    postEphemeralCallResponseForPost(serverUrl, response, { message, post });
  const place = { channel_id: post.channelId, team_id: teamId, post_id: post.id, root_id: rootId };
  return useAppBinding(place, { onSuccess: tell, onError: tell });
}
