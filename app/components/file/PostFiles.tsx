import { keyOfRow, type PostRow } from '@/components/post/post_row';
import { Portion } from '@/components/post/show_more/Portion';
import { Files, type FilesProps } from './Files';

interface Props extends Pick<FilesProps, 'failed' | 'isReplyPost' | 'layoutWidth' | 'location'> {
  row: PostRow;
}

const costOfFile = () => 50;

/** The files of a post, from the row that was read for it. */
export function PostFiles({ row, ...place }: Props) {
  const { post, files, settings } = row;
  return (
    <Portion part={`${keyOfRow(row)} files`} items={files} costOf={costOfFile}>
      {(shown) => (
        <Files
          {...place}
          authorId={post.userId}
          canDownloadFiles={settings.canDownloadFiles}
          filesInfo={shown}
          postId={post.id}
          postProps={post.props ?? undefined}
          publicLinkEnabled={settings.publicLinkEnabled}
        />
      )}
    </Portion>
  );
}
