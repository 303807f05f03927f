import { FadingImage } from '@platform/react_native/FadingImage';
import { memo } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, StyleSheet } from 'react-native';
import { pictureBox } from '@/components/picture/GalleryPicture';
import { usePictureRoom } from '@/components/picture/use_picture_room';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { calculateDimensions } from '@/utils/file/images';
import { pictureAddress, webPictureAddress } from '@/utils/file/picture_address';
import { openLinkOrAlert } from '@/utils/url/open_link';
import { getYouTubeVideoId } from '@/utils/url/url';
import { fieldsOf } from '@/utils/values';
import type { EmbedProps } from './embed_props';

const THUMBNAIL_HOST = 'https://i.ytimg.com';
const THUMBNAIL = { width: 500, height: 280 };
const MARGIN = 6;

type Props = Pick<EmbedProps, 'isReplyPost' | 'layoutWidth' | 'link' | 'metadata'>;

/** The thumbnail of a video. A press opens its link. */
export const YouTube = memo(function YouTube({ isReplyPost, layoutWidth, link, metadata }: Props) {
  const intl = useIntl();
  const open = usePreventDoubleTap(() => openLinkOrAlert(intl, link));
  const room = usePictureRoom(layoutWidth, { isReplyPost }) - (layoutWidth ? 0 : MARGIN);
  const size = calculateDimensions(THUMBNAIL.height, THUMBNAIL.width, { viewPortWidth: room });
  const [first = ''] = Object.keys(fieldsOf(metadata?.images));
  const uri =
    webPictureAddress(first) ?? pictureAddress(`${THUMBNAIL_HOST}/vi/${getYouTubeVideoId(link)}/hqdefault.jpg`);
  return (
    <Pressable role="link" aria-label={link} onPress={open} style={[styles.video, pictureBox(size)]} testID="youtube">
      <FadingImage source={{ uri }} contentFit="cover" style={StyleSheet.absoluteFill} />
      <YouTubeLogo />
    </Pressable>
  );
});

const LOGO_STYLE = { filter: 'drop-shadow(0 2px 3px rgb(0 0 0 / 80%))', position: 'absolute' } as const;

const YouTubeLogo = () => (
  <svg width={69} height={48} viewBox="0 0 69 48" aria-hidden="true" style={LOGO_STYLE}>
    <rect width={69} height={48} rx={12} fill="#f00" opacity={0.9} />
    <path d="M27.5 14 45.5 24 27.5 34Z" fill="#fff" />
  </svg>
);

const styles = StyleSheet.create({
  video: {
    alignItems: 'center',
    backgroundColor: 'rgba(0, 0, 0, 0.24)',
    borderRadius: 4,
    justifyContent: 'center',
    marginBottom: 6,
    marginTop: 10,
    overflow: 'hidden',
  },
});
