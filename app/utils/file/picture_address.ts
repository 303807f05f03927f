import { addressOf } from '@platform/files/files';
import { relayPath } from '@platform/http/relay_address';
import { isParsableUrl, isValidUrl } from '@/utils/url/url';

/** Where the page finds a picture: one of a server or of the device's files. */
export function pictureAddress(uri: string): string {
  if (/^https?:/i.test(uri)) return relayPath(uri);
  return uri.startsWith('file:') ? addressOf(uri) : uri;
}

/** The same for an address that somebody else gave. Nothing unless it is a whole web address. */
export const webPictureAddress = (uri: string): string | undefined =>
  isValidUrl(uri) && isParsableUrl(uri) ? pictureAddress(uri) : undefined;
