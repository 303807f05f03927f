import { useSyncExternalStore } from 'react';
import { Pressable, View } from 'react-native';
import { removeUpload, retryUpload } from '@/actions/remote/draft_upload';
import { FileIcon } from '@/components/file/FileIcon';
import { ImageFile } from '@/components/file/ImageFile';
import { useGalleryItem } from '@/components/gallery/use_gallery_item';
import { DraftUploadManagerSingleton, uploadStateOf } from '@/managers/draft_upload_manager';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { DraftPlace } from '@/types/draft';
import type { ApiFileInfo } from '@/types/file';
import { isImage } from '@/utils/file/file';
import { changeOpacity } from '@/utils/theme/color';
import { UploadProgress } from './UploadProgress';
import { UploadRemove } from './UploadRemove';
import { UploadRetry } from './UploadRetry';

interface Props {
  place: DraftPlace;
  file: ApiFileInfo;
  galleryIdentifier: string;
  /** The file's place in the gallery, which shows the uploaded files; -1 for other files. */
  index: number;
  openGallery: (index: number) => void;
}

/** A file in a draft, with the progress of its upload or a button to try again. */
export function UploadItem({ place, file, galleryIdentifier, index, openGallery }: Props) {
  const styles = getStyleSheet(useTheme());
  const state = useSyncExternalStore(DraftUploadManagerSingleton.subscribe, () => uploadStateOf(file));
  const { ref, onGestureEvent } = useGalleryItem(galleryIdentifier, index, () => openGallery(index));
  return (
    <View testID={`uploads.item.${state}`}>
      <View style={styles.preview}>
        <Pressable role="button" aria-label={file.name} disabled={state !== 'sent'} onPress={onGestureEvent}>
          {isImage(file) ? (
            <ImageFile key={file.localPath} file={file} forwardRef={ref} inViewPort />
          ) : (
            <View ref={ref} style={styles.icon}>
              <FileIcon file={file} iconSize={60} backgroundColor="transparent" />
            </View>
          )}
        </Pressable>
        {state === 'running' && <UploadProgress clientId={file.clientId} name={file.name} />}
        {state === 'failed' && <UploadRetry name={file.name} onPress={() => retryUpload(place, file)} />}
      </View>
      <UploadRemove name={file.name} onPress={() => void removeUpload(place, file)} />
    </View>
  );
}

const SIZE = 56;

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  preview: { borderRadius: 4, height: SIZE, overflow: 'hidden', width: SIZE },
  icon: {
    alignItems: 'center',
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    height: SIZE,
    justifyContent: 'center',
  },
}));
