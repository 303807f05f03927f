import { type ReactNode, useRef, useState } from 'react';
import { Pressable, View } from 'react-native';
import { useGalleryItem } from '@/components/gallery/use_gallery_item';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { ApiFileInfo } from '@/types/file';
import { isAudio, isDocument, isForeignPicture, isImage, isVideo } from '@/utils/file/file';
import { changeOpacity } from '@/utils/theme/color';
import type { Clock } from '@/utils/time/time_text';
import { AudioFile } from './AudioFile';
import type { DocumentRef } from './Document';
import { DocumentFile } from './DocumentFile';
import { FileIconButton } from './FileIconButton';
import { FileInfo } from './FileInfo';
import { FileOptionsIcon } from './FileOptionsIcon';
import { ImageFile } from './ImageFile';
import { ImageFileOverlay } from './ImageFileOverlay';
import { VideoFile } from './VideoFile';

interface Props {
  /** Pictures, videos and audio files need their `uri`. */
  file: ApiFileInfo;
  /** The file's place in the gallery. */
  index: number;
  galleryIdentifier: string;
  /** Opens the gallery. */
  onPress: (index: number) => void;
  canDownloadFiles: boolean;
  publicLinkEnabled: boolean;
  /** Whether to draw pictures, videos and audio files as cards too. */
  asCard?: boolean;
  channelName?: string;
  /** With it, a card shows the file's date. */
  clock?: Clock;
  onOptionsPress?: (file: ApiFileInfo) => void;
  optionSelected?: boolean;
  inViewPort?: boolean;
  /** Whether the thumbnail keeps the picture's proportions. Otherwise it is a square. */
  isSingleImage?: boolean;
  /** How many more pictures there are without a thumbnail. */
  nonVisibleImagesCount?: number;
  updateFileForGallery?: (index: number, file: ApiFileInfo) => void;
  wrapperWidth?: number;
  isPressDisabled?: boolean;
}

export const hasThumbnail = (file: ApiFileInfo, { publicLinkEnabled }: { publicLinkEnabled: boolean }) =>
  isImage(file) || (isVideo(file) && publicLinkEnabled);

/** A file as a thumbnail, a player or a card, depending on its type. */
export function File(props: Props) {
  const { file, asCard, canDownloadFiles, inViewPort } = props;
  const openGallery = () => props.onPress(props.index);
  const icon = <FileIconButton file={file} disabled={props.isPressDisabled} onPress={openGallery} />;
  const card = <Card {...props} icon={icon} onOpen={openGallery} />;
  if (hasThumbnail(file, { publicLinkEnabled: props.publicLinkEnabled })) {
    if (asCard) return <Card {...props} icon={<Thumbnail {...props} />} onOpen={openGallery} />;
    const isCard = props.isSingleImage && isForeignPicture(file);
    return isCard ? <ForeignPicture {...props} card={card} /> : <Thumbnail {...props} />;
  }
  if (isDocument(file)) return <DocumentCard {...props} />;
  return isAudio(file) && !asCard ? <AudioFile {...{ file, canDownloadFiles, card, inViewPort }} /> : card;
}

/** Shows the file's card, and the picture in its place only if it loads after all. */
function ForeignPicture({ card, ...props }: Props & { card: ReactNode }) {
  const styles = getStyleSheet(useTheme());
  const [isLoaded, setLoaded] = useState(false);
  return (
    <>
      {!isLoaded && card}
      <View style={!isLoaded && styles.hidden}>
        <Thumbnail {...props} onLoad={() => setLoaded(true)} />
      </View>
    </>
  );
}

/** The name beside it opens the same picture. */
const BESIDE_NAME = { 'aria-hidden': true, tabIndex: -1 } as const;

function Thumbnail({ onLoad, ...props }: Props & { onLoad?: () => void }) {
  const { file, index, asCard, inViewPort, nonVisibleImagesCount = 0, wrapperWidth = 300 } = props;
  const styles = getStyleSheet(useTheme());
  const { ref, onGestureEvent } = useGalleryItem(props.galleryIdentifier, index, () => props.onPress(index));
  const isSingleImage = props.isSingleImage && !asCard;
  const picture = { file, forwardRef: ref, inViewPort, isSingleImage, wrapperWidth };
  return (
    <Pressable
      {...(asCard ? BESIDE_NAME : { role: 'button', 'aria-label': file.name })}
      disabled={props.isPressDisabled}
      onPress={onGestureEvent}
      style={asCard ? styles.small : isSingleImage && styles.single}
    >
      {isVideo(file) ? (
        <VideoFile {...picture} index={index} updateFileForGallery={props.updateFileForGallery} />
      ) : (
        <ImageFile {...picture} onLoad={onLoad} />
      )}
      {nonVisibleImagesCount > 0 && <ImageFileOverlay value={nonVisibleImagesCount} />}
    </Pressable>
  );
}

function DocumentCard(props: Props) {
  const { file, canDownloadFiles, isPressDisabled } = props;
  const handle = useRef<DocumentRef>(null);
  const icon = <DocumentFile ref={handle} file={file} canDownloadFiles={canDownloadFiles} disabled={isPressDisabled} />;
  return <Card {...props} icon={icon} onOpen={() => handle.current?.handlePreviewPress()} />;
}

function Card({ icon, onOpen, ...props }: Props & { icon: ReactNode; onOpen: () => void }) {
  const { file, channelName, clock, isPressDisabled: disabled, onOptionsPress } = props;
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.card}>
      <View style={styles.icon}>{icon}</View>
      <FileInfo {...{ file, channelName, clock, disabled }} onPress={onOpen} />
      {onOptionsPress && (
        <FileOptionsIcon disabled={disabled} selected={props.optionSelected} onPress={() => onOptionsPress(file)} />
      )}
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  single: { alignSelf: 'flex-start', maxWidth: '100%' },
  hidden: { display: 'none' },
  small: { height: 40, marginHorizontal: 4, marginVertical: 6, width: 40 },
  card: {
    alignItems: 'center',
    borderColor: changeOpacity(centerChannelColor, 0.24),
    borderRadius: 4,
    borderWidth: 1,
    flexDirection: 'row',
    overflow: 'hidden',
  },
  icon: { margin: 6 },
}));
