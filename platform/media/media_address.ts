import { addressOf } from '@platform/files/files';
import { relayPath } from '@platform/http/relay_address';

/**
 * The `src` for an element that shows a file. `uri` is a server's address, or a local path with or without "file://".
 */
export function mediaAddress(uri: string) {
  if (/^https?:/i.test(uri)) return relayPath(uri);
  return /^(blob|data):/.test(uri) ? uri : addressOf(uri);
}
