import { type Ref, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { buildFilePreviewUrl, buildFileThumbnailUrl, buildFileUrl } from '@/actions/remote/file';
import { AnotherTry } from '@/components/picture/AnotherTry';
import { ProgressiveImage } from '@/components/picture/ProgressiveImage';
import { useServerUrl } from '@/hooks/server_context';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import type { ApiFileInfo } from '@/types/file';
import { isGif, pathWithPrefix } from '@/utils/file/file';
import { BrokenThumbnail, ThumbnailBox } from './ThumbnailBox';

interface Props {
  file: ApiFileInfo;
  /** Gets the element that the gallery grows out of. */
  forwardRef?: Ref<ViewInstance>;
  /** Until it has been in view, a picture that has a small preview shows only that. */
  inViewPort?: boolean;
  /** It keeps its shape; otherwise it is a square as wide as its parent. */
  isSingleImage?: boolean;
  contentFit?: 'contain' | 'cover';
  /** The most that a single picture may take. */
  wrapperWidth?: number;
  /** Behind the glyph of a picture that can't be loaded. */
  backgroundColor?: string;
}

/** A picture's thumbnail, from the best source at hand. One that failed is tried again when the connection is back. */
export function ImageFile(props: Props) {
  const { file, forwardRef, inViewPort, contentFit = 'cover', wrapperWidth = 0 } = props;
  const serverUrl = useServerUrl();
  const [failed, setFailed] = useState(false);
  return (
    <ThumbnailBox shape={props.isSingleImage ? file : undefined} wrapperWidth={wrapperWidth}>
      {failed ? (
        <>
          <BrokenThumbnail backgroundColor={props.backgroundColor} forwardRef={forwardRef} />
          <AnotherTry onReconnection={() => setFailed(false)} />
        </>
      ) : (
        <ProgressiveImage
          {...sourcesOf(serverUrl, file)}
          {...{ contentFit, forwardRef, inViewPort }}
          id={file.id || file.clientId || ''}
          onError={() => setFailed(true)}
          style={StyleSheet.absoluteFill}
        />
      )}
      {isGif(file) && (
        <View style={styles.badge} testID="gif-badge">
          <GlimmarkIcon name="file-gif" size={24} color="#fff" />
        </View>
      )}
    </ThumbnailBox>
  );
}

function sourcesOf(serverUrl: string, file: ApiFileInfo): { imageUri?: string; thumbnailUri?: string } {
  const { id, localPath, mini_preview, mime_type } = file;
  if (localPath) return { imageUri: pathWithPrefix('file://', localPath) };
  if (!id) return {};
  const inline = mini_preview && mime_type ? `data:${mime_type};base64,${mini_preview}` : undefined;
  return file.has_preview_image
    ? { imageUri: buildFilePreviewUrl(serverUrl, id), thumbnailUri: inline ?? buildFileThumbnailUrl(serverUrl, id) }
    : { imageUri: buildFileUrl(serverUrl, id, file.update_at), thumbnailUri: inline };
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
