import type { PostRow } from '@/components/post/post_row';
import { Files, type FilesProps } from './Files';

interface Props extends Pick<FilesProps, 'failed' | 'isReplyPost' | 'layoutWidth' | 'location'> {
  row: PostRow;
}

/** The files of a post, from the row that was read for it. */
export function PostFiles({ row: { post, files, settings }, ...place }: Props) {
  return (
    <Files
      {...place}
      authorId={post.userId}
      canDownloadFiles={settings.canDownloadFiles}
      filesInfo={files}
      postId={post.id}
      postProps={post.props ?? undefined}
      publicLinkEnabled={settings.publicLinkEnabled}
    />
  );
}
