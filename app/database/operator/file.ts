import { VL_TABLES } from '@/constants/database';
import type { FileModel } from '@/database/models/file';
import type { ApiFileInfo } from '@/types/file';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { prepareBaseRecord, type TransformerArgs } from './records';

interface HandleFiles {
  files: ApiFileInfo[] | undefined;
  prepareRecordsOnly?: boolean;
}

export async function handleFiles(
  operator: BaseDataOperator,
  { files, prepareRecordsOnly = false }: HandleFiles,
): Promise<FileModel[]> {
  if (isEmptyInput(files, 'files', 'handleFiles method')) return [];
  const unique = uniqueById(files);
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformFileRecord,
      createOrUpdateRawValues: unique.filter((file) => !file.delete_at),
      deleteRawValues: unique.filter((file) => file.delete_at),
      tableName: VL_TABLES.SERVER.FILE,
      prepareRecordsOnly,
      shouldUpdate: shouldUpdateFileRecord,
    },
    'handleFiles',
  );
}

/** The last record of each id; those that have none yet all stay. */
function uniqueById(files: ApiFileInfo[]): ApiFileInfo[] {
  return [...new Map(files.map((file) => [file.id || file, file])).values()];
}

/** What the raw record lacks is no difference. */
export function shouldUpdateFileRecord(record: FileModel, raw: ApiFileInfo): boolean {
  const differs = <T>(value: T | undefined, stored: T | undefined) => Boolean(value) && value !== stored;
  return (
    raw.post_id !== record.postId ||
    raw.name !== record.name ||
    raw.extension !== record.extension ||
    raw.size !== record.size ||
    (raw.mime_type ?? '') !== record.mimeType ||
    differs(raw.width, record.width) ||
    differs(raw.height, record.height) ||
    differs(raw.mini_preview, record.imageThumbnail) ||
    differs(raw.localPath, record.localPath)
  );
}

/** What the raw record lacks keeps its stored value. */
export const transformFileRecord = ({ database, value }: TransformerArgs<FileModel, ApiFileInfo>): FileModel =>
  prepareBaseRecord({
    database,
    tableName: VL_TABLES.SERVER.FILE,
    value,
    fieldsMapper: (file) => {
      const { raw, record } = value;
      if (!record && raw.id) file.id = raw.id;
      file.postId = raw.post_id ?? '';
      file.name = raw.name;
      file.extension = raw.extension;
      file.size = raw.size;
      file.mimeType = raw.mime_type ?? '';
      file.width = raw.width || record?.width || 0;
      file.height = raw.height || record?.height || 0;
      file.imageThumbnail = raw.mini_preview || record?.imageThumbnail || '';
      file.localPath = raw.localPath || record?.localPath;
    },
  });
