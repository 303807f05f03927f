import { View } from 'react-native';
import { GalleryPicture, pictureBox, usePictureId } from '@/components/picture/GalleryPicture';
import { TABLET_SIDEBAR_WIDTH } from '@/constants/view';
import { useIsTablet, useWindowDimensions } from '@/hooks/device';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { lookupMimeType } from '@/utils/file/file';
import {
  calculateDimensions,
  getFirstImageMetadata,
  getImageMetadata,
  isGifTooLarge,
  type Size,
} from '@/utils/file/images';
import { webPictureAddress } from '@/utils/file/picture_address';
import { changeOpacity } from '@/utils/theme/color';
import { extractFilenameFromUrl } from '@/utils/url/url';
import type { EmbedProps } from './embed_props';
import { getNearestPoint, type OpenGraphImage } from './embeds';

const USUAL_HEIGHT = 150;
/** How much of the window's width the post's margins, the author's picture and the card's frame take. */
const OFFSET = 93;
const REPLY_OFFSET = 13;
const CARD_PADDING = 20;

/** Shows the one of the website's images whose size fits the card best. */
export function OpengraphImage(props: EmbedProps & { openGraphImages: readonly OpenGraphImage[] }) {
  const { metadata, postId, location } = props;
  const id = usePictureId();
  const { frame } = getStyles(useTheme());
  const pivot = { width: useViewWidth(props), height: USUAL_HEIGHT };
  const chosen = getNearestPoint(pivot, props.openGraphImages);
  if (!chosen) return null;

  const uri = chosen.address;
  const measured = getImageMetadata(metadata?.images, uri);
  const known = [measured ?? chosen, getFirstImageMetadata(metadata?.images)].find(hasSize);
  const size = known
    ? calculateDimensions(known.height, known.width, { viewPortWidth: pivot.width - CARD_PADDING })
    : pivot;
  if (!webPictureAddress(uri) || isGifTooLarge(measured)) return <View style={[pictureBox(size), frame]} />;
  const name = extractFilenameFromUrl(uri) || 'openGraph.png';
  return (
    <GalleryPicture
      galleryIdentifier={`${postId}-OpenGraphImage-${location}`}
      item={{ id, postId, uri, ...size, name, mime_type: lookupMimeType(name) }}
      size={size}
      style={frame}
    />
  );
}

function useViewWidth({ layoutWidth, isReplyPost }: EmbedProps) {
  const { width, height } = useWindowDimensions();
  const taken = OFFSET + (isReplyPost ? REPLY_OFFSET : 0) + (useIsTablet() ? TABLET_SIDEBAR_WIDTH : 0);
  return layoutWidth || Math.min(width, height) - taken;
}

const hasSize = (size?: Size) => Boolean(size?.width && size.height);

const getStyles = makeStyleSheetFromTheme((theme) => ({
  // A shadow instead of a border, because a border would change the proportions of the space for the image.
  frame: { borderRadius: 3, boxShadow: `0 0 0 1px ${changeOpacity(theme.centerChannelColor, 0.2)}`, marginTop: 5 },
}));
