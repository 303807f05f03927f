import { addressOf } from '@platform/files/files';
import { relayPath } from '@platform/http/relay_address';
import { Image } from 'react-native';
import { isParsableUrl, isValidUrl } from '@/utils/url/url';

/** The address from which the page can load a picture of a server or a picture file on the device. */
export function pictureAddress(uri: string): string {
  if (/^https?:/i.test(uri)) return relayPath(uri);
  return uri.startsWith('file:') ? addressOf(uri) : uri;
}

/** The size of a picture in pixels. Rejects if it can't be loaded. */
export const getImageSize = (uri: string): Promise<{ width: number; height: number }> =>
  Image.getSize(pictureAddress(uri));

/** Like `pictureAddress`, for an address from somebody else. Undefined unless it is a whole http or https address. */
export const webPictureAddress = (uri: string): string | undefined =>
  isValidUrl(uri) && isParsableUrl(uri) ? pictureAddress(uri) : undefined;
