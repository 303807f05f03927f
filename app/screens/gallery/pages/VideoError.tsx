/*
 * Stands in for a video that could not be played, with a picture, the file's name, a sentence and
 * sometimes a button. `isRemote` chooses the sentence and the button together: a remote video
 * offers its download through `onDownload`, a local copy only reports the failure. The picture
 * keeps its own loading state, so a poster that can't be loaded gives way to an icon without the
 * caller taking part.
 */
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { Image, StyleSheet } from 'react-native';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import { useWindowDimensions } from '@/hooks/device';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { calculateDimensions } from '@/utils/file/images';
import { pictureAddress } from '@/utils/file/picture_address';
import { PageNotice } from './PageNotice';

interface Props {
  item: GalleryItem;
  /** Whether the video was played from the server. A downloaded copy may still play then. */
  isRemote: boolean;
  /**
   * Disables the button, so that a second press can't ask for the same download while one is under
   * way.
   */
  isDownloading: boolean;
  onDownload: () => void;
  onTap: () => void;
}

const DOWNLOAD = { id: t('video.download'), defaultMessage: 'Download video' };
const MUST_DOWNLOAD = {
  id: t('video.download_description'),
  defaultMessage: 'This video must be downloaded to play it.',
};
const FAILED = {
  id: t('video.failed_description'),
  defaultMessage: 'An error occurred while trying to play the video.',
};

export function VideoError({ item, isRemote, isDownloading, onDownload, onTap }: Props) {
  const { formatMessage } = useIntl();
  return (
    <PageNotice
      picture={<Poster item={item} />}
      name={item.name}
      text={formatMessage(isRemote ? MUST_DOWNLOAD : FAILED)}
      button={isRemote ? { text: formatMessage(DOWNLOAD), disabled: isDownloading, onPress: onDownload } : undefined}
      onTap={onTap}
    />
  );
}

function Poster({ item: { posterUri, width, height } }: { item: GalleryItem }) {
  const window = useWindowDimensions();
  // The computed size is applied only after loading. `failed` is final while this component stays
  // mounted: the icon replaces the image, so no later `onLoad` can come.
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading');
  if (!posterUri || state === 'failed') {
    return <GlimmarkIcon name="file-video-outline-large" color="#338AFF" size={120} />;
  }
  return (
    <Image
      source={{ uri: pictureAddress(posterUri) }}
      resizeMode="contain"
      onLoad={() => setState('loaded')}
      onError={() => setState('failed')}
      style={[styles.poster, state === 'loaded' && calculateDimensions(height, width, { viewPortWidth: window.width })]}
    />
  );
}

// In a low window the poster shrinks to leave room for the text and the button.
const styles = StyleSheet.create({ poster: { flexShrink: 1 } });
