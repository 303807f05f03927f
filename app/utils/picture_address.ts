import { addressOf } from '@platform/files/files';
import { relayPath } from '@platform/http/relay_address';

/** Where the page finds a picture: one of a server or of the device's files. */
export function pictureAddress(uri: string): string {
  if (/^https?:/i.test(uri)) return relayPath(uri);
  return uri.startsWith('file:') ? addressOf(uri) : uri;
}
