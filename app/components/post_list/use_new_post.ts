import { useEffect, useRef } from 'react';
import type { PostModel } from '@/database/models/post';
import { isOnServer } from '@/utils/post/post';

/**
 * Calls back when the server has a post at the newest end of the list that wasn't there before. Older pages don't count,
 * nor does a post that has become the last because another went.
 */
export function useNewPost(
  posts: readonly PostModel[],
  onNewPost: () => void,
  { isEnabled = true }: { isEnabled?: boolean } = {},
): void {
  const newestAt = posts.findLast(isOnServer)?.createAt ?? 0;
  const counted = useRef(newestAt);
  useEffect(() => {
    if (!isEnabled || newestAt <= counted.current) return;
    counted.current = newestAt;
    onNewPost();
  });
}
