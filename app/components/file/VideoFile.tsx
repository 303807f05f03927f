import { type Ref, useEffect, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { AnotherTry } from '@/components/picture/AnotherTry';
import { ProgressiveImage } from '@/components/picture/ProgressiveImage';
import { useWindowDimensions } from '@/hooks/device';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import type { ApiFileInfo } from '@/types/file';
import { calculateDimensions } from '@/utils/file/images';
import { BrokenThumbnail, ThumbnailBox, thumbnailStyle } from './ThumbnailBox';
import { type Frame, useVideoFrame } from './use_video_frame';

interface Props {
  file: ApiFileInfo;
  /** The file's place in the gallery. */
  index: number;
  /** Receives the element from which the gallery opens. */
  forwardRef?: Ref<ViewInstance>;
  /** Whether the video has been on screen. Before that, no frame is made. */
  inViewPort?: boolean;
  /** Whether to keep the video's proportions. Otherwise it is a square as wide as its parent. */
  isSingleImage?: boolean;
  contentFit?: 'contain' | 'cover';
  wrapperWidth: number;
  /** Receives the file with its frame and size, so that the gallery can show the same picture. */
  updateFileForGallery?: (index: number, file: ApiFileInfo) => void;
}

const GALLERY_MARGIN = 60;

/**
 * A video's thumbnail: one of its frames, which the device extracts, with a "play" icon. If there is none, it is tried
 * again when the server is connected again.
 */
export function VideoFile(props: Props) {
  const {
    file,
    index,
    forwardRef,
    inViewPort = false,
    contentFit = 'cover',
    wrapperWidth,
    updateFileForGallery,
  } = props;
  const screen = useWindowDimensions();
  const [attempt, setAttempt] = useState(1);
  const frame = useVideoFrame(file, { inViewPort, attempt });
  const [brokenFrame, setBrokenFrame] = useState<Frame>();
  const width = frame.width || file.width || wrapperWidth;
  const height = frame.height || file.height || wrapperWidth;
  // Keeps the first size. Using the frame's would change the post's height while somebody reads it.
  const [shape] = useState({ width, height });
  const isCut = props.isSingleImage && shape.width * height !== shape.height * width;

  useEffect(() => {
    if (!inViewPort) return;
    const fitted = calculateDimensions(height, width, {
      viewPortWidth: screen.width - GALLERY_MARGIN,
      viewPortHeight: screen.height,
    });
    updateFileForGallery?.(index, { ...file, ...fitted, mini_preview: frame.uri });
  }, [file, index, inViewPort, frame, width, height, screen, updateFileForGallery]);

  return (
    <ThumbnailBox shape={props.isSingleImage ? shape : undefined} wrapperWidth={wrapperWidth}>
      {frame === brokenFrame ? (
        <>
          <BrokenThumbnail file={file} forwardRef={forwardRef} />
          <AnotherTry onReconnection={() => setAttempt(attempt + 1)} />
        </>
      ) : (
        <>
          <ProgressiveImage
            contentFit={isCut ? 'contain' : contentFit}
            forwardRef={forwardRef}
            id={file.id || file.clientId || ''}
            imageUri={frame.uri}
            onError={() => setBrokenFrame(frame)}
            style={thumbnailStyle}
          />
          <View style={styles.cover}>
            <View style={styles.backdrop}>
              <GlimmarkIcon name="play" size={40} color="rgba(255, 255, 255, 0.8)" />
            </View>
          </View>
        </>
      )}
    </ThumbnailBox>
  );
}

const styles = StyleSheet.create({
  cover: { alignItems: 'center', inset: 0, justifyContent: 'center', position: 'absolute' },
  backdrop: {
    backgroundColor: 'rgba(0, 0, 0, 0.16)',
    alignItems: 'center',
    borderRadius: 24,
    height: 48,
    justifyContent: 'center',
    width: 48,
  },
});
