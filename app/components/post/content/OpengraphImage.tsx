import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { AnotherTry } from '@/components/picture/AnotherTry';
import { GalleryPicture, usePictureId } from '@/components/picture/GalleryPicture';
import { usePictureRoom } from '@/components/picture/use_picture_room';
import { lookupMimeType } from '@/utils/file/file';
import {
  calculateDimensions,
  getFirstImageMetadata,
  getImageMetadata,
  isGifTooLarge,
  type Size,
} from '@/utils/file/images';
import { webPictureAddress } from '@/utils/file/picture_address';
import { extractFilenameFromUrl } from '@/utils/url/url';
import type { EmbedProps } from './embed_props';
import { getNearestPoint, type OpenGraphImage } from './embeds';
import { missingPictures } from './missing_pictures';

const USUAL_HEIGHT = 150;
const CARD_PADDING = 20;

/** Shows the one of the website's images whose size fits the card best. */
export function OpengraphImage(props: EmbedProps & { openGraphImages: readonly OpenGraphImage[] }) {
  const { metadata, isReplyPost, layoutWidth } = props;
  const pivot = { width: usePictureRoom(layoutWidth, { isReplyPost }) - CARD_PADDING, height: USUAL_HEIGHT };
  const chosen = getNearestPoint(pivot, props.openGraphImages);
  const uri = chosen?.address ?? '';
  const measured = getImageMetadata(metadata?.images, uri);
  if (!chosen || !webPictureAddress(uri) || isGifTooLarge(measured)) return null;
  const known = [measured ?? chosen, getFirstImageMetadata(metadata?.images)].find(hasSize);
  const size = known ? calculateDimensions(known.height, known.width, { viewPortWidth: pivot.width }) : pivot;
  return <Picture key={uri} {...props} uri={uri} size={size} />;
}

function Picture({ uri, size, postId, location }: EmbedProps & { uri: string; size: Size }) {
  const id = usePictureId();
  const [isMissing, setMissing] = useState(missingPictures.has(uri));
  const note = (hasFailed: boolean) => {
    if (hasFailed) missingPictures.add(uri);
    else missingPictures.delete(uri);
    setMissing(hasFailed);
  };
  if (isMissing) return <AnotherTry onReconnection={() => note(false)} />;
  const name = extractFilenameFromUrl(uri) || 'openGraph.png';
  return (
    <GalleryPicture
      galleryIdentifier={`${postId}-OpenGraphImage-${location}`}
      item={{ id, postId, uri, ...size, name, mime_type: lookupMimeType(name) }}
      size={size}
      style={styles.picture}
      onError={() => note(true)}
    />
  );
}

const hasSize = (size?: Size) => Boolean(size?.width && size.height);

const styles = StyleSheet.create({ picture: { marginTop: 5 } });
