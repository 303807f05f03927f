import { memo, useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { getRedirectLocation } from '@/actions/remote/ping';
import { AnotherTry } from '@/components/picture/AnotherTry';
import { BrokenPicture } from '@/components/picture/BrokenPicture';
import { GalleryPicture, usePictureId } from '@/components/picture/GalleryPicture';
import { usePictureRoom } from '@/components/picture/use_picture_room';
import { useServerUrl } from '@/hooks/server_context';
import { lookupMimeType } from '@/utils/file/file';
import { calculateDimensions, getImageMetadata, isGifTooLarge } from '@/utils/file/images';
import { webPictureAddress } from '@/utils/file/picture_address';
import { extractFilenameFromUrl, isImageLink, isValidUrl } from '@/utils/url/url';
import type { EmbedProps } from './embed_props';

/** Shows the image to which a post's first link leads. */
export const ImagePreview = memo(function ImagePreview(props: EmbedProps & { expandedLink?: string }) {
  const { link, expandedLink, metadata, postId, location } = props;
  const id = usePictureId();
  const room = usePictureRoom(props.layoutWidth, { isReplyPost: props.isReplyPost });
  // Remembers the address instead of a flag, because a short link may fail before it is known where it leads.
  const [failedUri, setFailedUri] = useState<string>();
  useExpansion(link, { isWanted: !expandedLink && isValidUrl(link) && !isImageLink(link) });

  const uri = expandedLink || link;
  const image = getImageMetadata(metadata?.images, link);
  const { width = 0, height = 0 } = image ?? {};
  const size = calculateDimensions(height, width, { viewPortWidth: room });
  if (failedUri === uri || !webPictureAddress(uri) || isGifTooLarge(image)) {
    return (
      <>
        <BrokenPicture size={size} style={styles.picture} />
        {failedUri && <AnotherTry onReconnection={() => setFailedUri(undefined)} />}
      </>
    );
  }
  const name = extractFilenameFromUrl(uri) || 'imagePreview.png';
  const type = lookupMimeType(name);
  return (
    <GalleryPicture
      galleryIdentifier={`${postId}-ImagePreview-${location}`}
      item={{ id, postId, uri, width, height, name, mime_type: type.startsWith('image/') ? type : 'image/png' }}
      size={size}
      style={styles.picture}
      onError={() => setFailedUri(uri)}
    />
  );
});

/** Asks the server where a link leads. The answer arrives as `row.expandedLink`. */
function useExpansion(link: string, { isWanted }: { isWanted: boolean }) {
  const serverUrl = useServerUrl();
  useEffect(() => {
    if (isWanted) void getRedirectLocation(serverUrl, link);
  }, [serverUrl, link, isWanted]);
}

const styles = StyleSheet.create({ picture: { marginBottom: 6, marginTop: 10 } });
