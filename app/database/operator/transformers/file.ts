/*
 * Fills a file's row from the API's description of the file, joined with what the device already
 * knows of it.
 */
import { VL_TABLES } from '@/constants/database';
import type { FileModel } from '@/database/models/file';
import { prepareBaseRecord, type TransformerArgs } from '@/database/operator/records';
import type { ApiFileInfo } from '@/types/file';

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
      // With `||`, a raw 0 counts as unknown: over a stored width of 640 it leaves 640. Without
      // either, the width is 0.
      file.width = raw.width || record?.width || 0;
      file.height = raw.height || record?.height || 0;
      file.imageThumbnail = raw.mini_preview || record?.imageThumbnail || '';
      // Stays undefined when neither side has a path, unlike the fields above, which end in an
      // empty value.
      file.localPath = raw.localPath || record?.localPath;
    },
  });
