import { useMemo } from 'react';
import { PostView, type PostViewProps } from '@/components/post/PostView';
import type { PostModel } from '@/database/models/post';
import { usePostRows } from '@/hooks/use_post_rows';

interface Props extends Omit<PostViewProps, 'row'> {
  post: PostModel;
}

/** Draws a single post. The app's lists read all their posts with `usePostRows` and draw `PostView`. */
export function Post({ post, ...props }: Props) {
  const [row] = usePostRows(useMemo(() => [post], [post])) ?? [];
  return row && <PostView {...props} row={row} />;
}
