import { useMemo } from 'react';
import type { PostModel } from '@/database/models/post';
import { usePostRows } from '@/hooks/use_post_rows';
import { PostView, type PostViewProps } from './PostView';

interface Props extends Omit<PostViewProps, 'row'> {
  post: PostModel;
  previousPost?: PostModel;
  nextPost?: PostModel;
}

/** Draws a single post. A list reads all its posts with `usePostRows` and draws `PostView`. */
export function Post({ post, previousPost, nextPost, ...props }: Props) {
  const posts = useMemo(() => [previousPost ?? [], post, nextPost ?? []].flat(), [previousPost, post, nextPost]);
  const row = usePostRows(posts)?.find((row) => row.post.id === post.id);
  return row && <PostView {...props} row={row} />;
}
