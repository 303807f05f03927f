import { VL_TABLES } from '@/constants/database';
import type { FileModel } from '@/database/models/file';
import type { ApiFileInfo } from '@/types/file';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { transformerOf } from './records';

interface HandleFiles {
  files: ApiFileInfo[] | undefined;
  prepareRecordsOnly: boolean;
}

/** Stores files. The result always contains the rows of bookmarks' files (without `post_id`), even if unchanged. */
export async function handleFiles(
  operator: BaseDataOperator,
  { files, prepareRecordsOnly }: HandleFiles,
): Promise<FileModel[]> {
  if (isEmptyInput(files, 'files', 'handleFiles method')) return [];
  const unique = uniqueById(files);
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformFileRecord,
      createOrUpdateRawValues: unique.filter((file) => !file.delete_at),
      deleteRawValues: unique.filter((file) => file.delete_at),
      shouldUpdate: shouldUpdateFileRecord,
      prepareRecordsOnly,
    },
    'handleFiles',
  );
}

/** Whether the row is written. Those of bookmarks' files always are. */
export const shouldUpdateFileRecord = (record: FileModel, raw: ApiFileInfo): boolean =>
  !raw.post_id || transformFileRecord.wouldChange(record, raw);

/** Keeps the last record of each id, and all records without an id. */
function uniqueById(files: ApiFileInfo[]): ApiFileInfo[] {
  return [...new Map(files.map((file) => [file.id || file, file])).values()];
}

/** Sizes, thumbnail and local path keep their stored values where the raw record lacks them. */
export const transformFileRecord = transformerOf<FileModel, ApiFileInfo>(VL_TABLES.SERVER.FILE, (file, raw) => {
  file.postId = raw.post_id ?? '';
  file.name = raw.name;
  file.extension = raw.extension;
  file.size = raw.size;
  file.mimeType = raw.mime_type ?? '';
  file.width = raw.width || file.width;
  file.height = raw.height || file.height;
  file.imageThumbnail = raw.mini_preview || file.imageThumbnail;
  file.localPath = raw.localPath || file.localPath;
});
