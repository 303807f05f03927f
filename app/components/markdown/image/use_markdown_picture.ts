import { useState } from 'react';
import { usePictureId } from '@/components/picture/GalleryPicture';
import { useServerUrl } from '@/hooks/server_context';
import type { PostImageMetadata } from '@/types/post';
import { lookupMimeType } from '@/utils/file/file';
import { isGifTooLarge, type Size } from '@/utils/file/images';
import { webPictureAddress } from '@/utils/file/picture_address';
import { extractFilenameFromUrl, safeDecodeURIComponent } from '@/utils/url/url';

export interface PictureInText {
  /** A web address, or a path on the server that begins with "/". Nothing else is loaded. */
  source: string;
  /** The text that describes the image. */
  alt?: string;
  /** The `images` of the post's metadata. */
  imagesMetadata: unknown;
  /** Whether to ignore presses. */
  disabled?: boolean;
  postId?: string;
  location?: string;
}

/**
 * Returns whether the image can't be shown, what tries it again, and the props for `GalleryPicture`. `size` is the
 * image's own size.
 */
export function useMarkdownPicture(props: PictureInText, image: PostImageMetadata | undefined, size: Size) {
  const { source, alt, disabled, postId = '', location = '' } = props;
  const id = usePictureId();
  const serverUrl = useServerUrl();
  // Remembers the address instead of a flag, because the text may be edited and show another image.
  const [failedUri, setFailedUri] = useState<string>();
  const uri = source.startsWith('/') ? serverUrl + source : source;
  const { name, extension } = nameOf(uri, image?.format);
  return {
    isBroken: !webPictureAddress(uri) || failedUri === uri || isGifTooLarge(image),
    tryAgain: () => setFailedUri(undefined),
    picture: {
      galleryIdentifier: `${postId}-${id}-${location}`,
      item: { id, postId, uri, name, extension, mime_type: lookupMimeType(name), ...size },
      label: alt,
      disabled,
      onError: () => setFailedUri(uri),
    },
  };
}

function nameOf(uri: string, format?: string) {
  const name = extractFilenameFromUrl(safeDecodeURIComponent(uri));
  const extension = format || name.slice(name.lastIndexOf('.') + 1);
  return extension === name ? { name: `${name}.png`, extension: '.png' } : { name, extension };
}
