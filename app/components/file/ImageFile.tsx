import { isSmall } from '@platform/media/picture_size';
import { type Ref, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { buildFilePreviewUrl, buildFileThumbnailUrl, buildFileUrl } from '@/actions/remote/file';
import { AnotherTry } from '@/components/picture/AnotherTry';
import { ProgressiveImage } from '@/components/picture/ProgressiveImage';
import { useServerUrl } from '@/hooks/server_context';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import type { ApiFileInfo } from '@/types/file';
import { isGif, pathWithPrefix } from '@/utils/file/file';
import { BrokenThumbnail, ThumbnailBox, thumbnailStyle } from './ThumbnailBox';

interface Props {
  file: ApiFileInfo;
  /** Receives the element from which the gallery opens. */
  forwardRef?: Ref<ViewInstance>;
  /** Whether the picture has been on screen. Before that, only its small preview is loaded, if it has one. */
  inViewPort?: boolean;
  /** Whether to keep the picture's proportions. Otherwise it is a square as wide as its parent. */
  isSingleImage?: boolean;
  contentFit?: 'contain' | 'cover';
  /** The greatest width of a single picture. */
  wrapperWidth?: number;
  /** The background if the picture can't be loaded. */
  backgroundColor?: string;
  onLoad?: () => void;
}

interface Sources {
  imageUri: string;
  thumbnailUri?: string;
}

/** A picture's thumbnail. If it can't be loaded, it is tried again when the server is connected again. */
export function ImageFile(props: Props) {
  const { file, forwardRef, inViewPort, contentFit = 'cover', wrapperWidth = 0 } = props;
  const serverUrl = useServerUrl();
  const [failures, setFailures] = useState(0);
  const sources = sourcesOf(serverUrl, file)[failures];
  return (
    <ThumbnailBox shape={props.isSingleImage ? file : undefined} wrapperWidth={wrapperWidth}>
      {sources ? (
        <ProgressiveImage
          {...sources}
          {...{ contentFit, forwardRef, inViewPort }}
          key={failures}
          id={file.id || file.clientId || ''}
          onLoad={props.onLoad}
          onError={() => setFailures(failures + 1)}
          style={thumbnailStyle}
        />
      ) : (
        <>
          <BrokenThumbnail backgroundColor={props.backgroundColor} forwardRef={forwardRef} />
          <AnotherTry onReconnection={() => setFailures(0)} />
        </>
      )}
      {isGif(file) && (
        <View style={styles.badge} testID="gif-badge">
          <GlimmarkIcon name="file-gif" size={24} color="#fff" />
        </View>
      )}
    </ThumbnailBox>
  );
}

/** What to try in turn: the browser may be unable to draw the copy on the device, but always draws the server's preview. */
function sourcesOf(serverUrl: string, file: ApiFileInfo): Sources[] {
  const { id, localPath, mini_preview: preview, mime_type } = file;
  const copy = localPath ? [{ imageUri: pathWithPrefix('file://', localPath) }] : [];
  if (!id) return copy;
  // Servers make these previews as JPEGs. The file itself may be a drawing.
  const inline = preview && mime_type && isSmall(preview) ? `data:image/jpeg;base64,${preview}` : undefined;
  const remote = file.has_preview_image
    ? { imageUri: buildFilePreviewUrl(serverUrl, id), thumbnailUri: inline ?? buildFileThumbnailUrl(serverUrl, id) }
    : { imageUri: buildFileUrl(serverUrl, id, file.update_at), thumbnailUri: inline };
  return [...copy, remote];
}

const styles = StyleSheet.create({
  badge: {
    alignItems: 'flex-end',
    backgroundImage: 'linear-gradient(to bottom right, transparent 75%, rgba(0, 0, 0, 0.32))',
    inset: 0,
    justifyContent: 'flex-end',
    padding: 8,
    position: 'absolute',
  },
});
