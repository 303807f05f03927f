import { useEffect, useRef } from 'react';
import type { PostModel } from '@/database/models/post';
import { isOnServer } from '@/utils/post/post';

/**
 * Calls `onNewPost` when the server has a newer post than before. Doesn't call it for older pages, or if the newest
 * post was removed and another one is now the last. `knownUntil` is the time of the newest post before.
 */
export function useNewPost(
  posts: readonly PostModel[],
  onNewPost: (knownUntil: number) => void,
  { isEnabled = true }: { isEnabled?: boolean } = {},
): void {
  const newestAt = posts.findLast(isOnServer)?.createAt ?? 0;
  const counted = useRef(newestAt);
  useEffect(() => {
    if (!isEnabled || newestAt <= counted.current) return;
    const knownUntil = counted.current;
    counted.current = newestAt;
    onNewPost(knownUntil);
  });
}
