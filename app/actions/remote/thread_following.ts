import { wish } from '@/actions/wish/wish';
import { showThreadFollowingSnackbar } from '@/navigation/snack_bar';

export const updateThreadFollowing = async (
  serverUrl: string,
  threadId: string,
  { following, showSnackBar = false }: { following: boolean; showSnackBar?: boolean },
): Promise<{ error?: Error }> => {
  const value = { is_following: following };
  const { error } = await wish(serverUrl, { kind: 'following', subject: threadId, value });
  if (error) return { error };
  const undo = () => updateThreadFollowing(serverUrl, threadId, { following: !following });
  if (showSnackBar) showThreadFollowingSnackbar(undo, { following });
  return {};
};
