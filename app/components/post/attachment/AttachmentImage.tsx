/*
 * Draws an attachment's image as a gallery picture, or a placeholder of the same size if the
 * address is unusable, the GIF is too large or loading has failed. The size comes from the
 * metadata, so it is known before anything is loaded. A loading error stores the address, which
 * brings up the placeholder together with `AnotherTry`, and clearing it draws the picture again.
 */
import { useState } from 'react';
import { AnotherTry } from '@/components/picture/AnotherTry';
import { BrokenPicture } from '@/components/picture/BrokenPicture';
import { GalleryPicture, usePictureId } from '@/components/picture/GalleryPicture';
import { usePictureRoom } from '@/components/picture/use_picture_room';
import type { PostImageMetadata } from '@/types/post';
import { lookupMimeType } from '@/utils/file/file';
import { calculateDimensions, isGifTooLarge } from '@/utils/file/images';
import { extractFilenameFromUrl, isParsableUrl, isValidUrl } from '@/utils/url/url';

interface Props {
  imageUrl: string;
  imageMetadata: PostImageMetadata;
  layoutWidth?: number;
  location: string;
  postId: string;
}

export function AttachmentImage({ imageUrl: uri, imageMetadata, layoutWidth, location, postId }: Props) {
  const id = usePictureId();
  // Remembers the address instead of a flag, because the post may be edited and show another image.
  const [failedUri, setFailedUri] = useState<string>();
  const { width, height } = imageMetadata;
  // The height comes before the width in this call.
  const size = calculateDimensions(height, width, {
    viewPortWidth: usePictureRoom(layoutWidth, { isReplyPost: false, inAttachment: true }),
  });
  if (failedUri === uri || !isValidUrl(uri) || !isParsableUrl(uri) || isGifTooLarge(imageMetadata)) {
    return (
      <>
        <BrokenPicture size={size} />
        {failedUri && <AnotherTry onReconnection={() => setFailedUri(undefined)} />}
      </>
    );
  }
  const name = extractFilenameFromUrl(uri) || 'attachmentImage.png';
  // The type is only derived from the name, so one that isn't an image type is replaced with PNG
  // in the gallery item below.
  const type = lookupMimeType(name);
  return (
    <GalleryPicture
      galleryIdentifier={`${postId}-AttachmentImage-${location}`}
      item={{ id, postId, uri, width, height, name, mime_type: type.startsWith('image/') ? type : 'image/png' }}
      onError={() => setFailedUri(uri)}
      size={size}
    />
  );
}
