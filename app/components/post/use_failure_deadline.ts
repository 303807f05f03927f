import { useEffect, useReducer } from 'react';
import { POST_TIME_TO_FAIL } from '@/constants/post';
import type { PostModel } from '@/database/models/post';
import { isPostFailed } from '@/utils/post/post';

/** Renders a post again when sending it has taken so long that it counts as failed. Another try starts a new period. */
export function useFailureDeadline(post: PostModel): void {
  const [redraws, redraw] = useReducer((count: number) => count + 1, 0);
  const isOnItsWay = post.pendingPostId === post.id && !isPostFailed(post);
  const deadline = isOnItsWay ? post.updateAt + POST_TIME_TO_FAIL : undefined;

  // biome-ignore lint/correctness/useExhaustiveDependencies: `redraws` sets another timer if the first one was too early.
  useEffect(() => {
    if (deadline === undefined) return undefined;
    const timer = setTimeout(redraw, Math.min(deadline - Date.now(), POST_TIME_TO_FAIL) + 1);
    return () => clearTimeout(timer);
  }, [deadline, redraws]);
}
