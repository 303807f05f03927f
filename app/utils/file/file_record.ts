import type { ApiFileInfo } from '@/types/file';
import { ensureNumber, ensureString, fieldsOf } from '@/utils/values';

/** With them, "invoice\u202Efdp.exe" would read "invoiceexe.pdf". */
const DIRECTION_MARKS = /[\u202A-\u202E\u2066-\u2069]/g;

/**
 * Reads a file's record. A field of the wrong type counts as absent; a record without id gives undefined. What the app
 * itself notes in such a record, such as a path on this device, is left out.
 */
export function readFileInfo(value: unknown): (ApiFileInfo & { id: string }) | undefined {
  const file = fieldsOf(value);
  const preview = ensureString(file.mini_preview); // an address would be one on this device, or hold a file of its own
  if (!ensureString(file.id)) return undefined;
  return {
    id: ensureString(file.id),
    user_id: ensureString(file.user_id),
    channel_id: ensureString(file.channel_id),
    post_id: ensureString(file.post_id),
    create_at: ensureNumber(file.create_at),
    update_at: ensureNumber(file.update_at),
    delete_at: ensureNumber(file.delete_at),
    name: ensureString(file.name).replace(DIRECTION_MARKS, ''),
    extension: ensureString(file.extension),
    size: ensureNumber(file.size),
    mime_type: ensureString(file.mime_type),
    width: ensureNumber(file.width),
    height: ensureNumber(file.height),
    has_preview_image: file.has_preview_image === true,
    mini_preview: preview.includes(':') ? '' : preview,
  };
}
