import { type RefObject, useRef, useSyncExternalStore } from 'react';
import { Pressable, View, type ViewInstance } from 'react-native';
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
  field: RefObject<{ focus(): void } | null>;
}

/** A file in a draft, with the progress of its upload or a button to try again. */
export function UploadItem({ place, file, galleryIdentifier, index, openGallery, field }: Props) {
  const styles = getStyleSheet(useTheme());
  const state = useSyncExternalStore(DraftUploadManagerSingleton.subscribe, () => uploadStateOf(file));
  const { ref, onGestureEvent } = useGalleryItem(galleryIdentifier, index, () => openGallery(index));
  const item = useRef<ViewInstance>(null);
  const remove = () => {
    handOnFocus(item.current, field.current);
    void removeUpload(place, file);
  };
  return (
    <View ref={item} testID={`uploads.item.${state}`}>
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
      <UploadRemove name={file.name} onPress={remove} />
    </View>
  );
}

/**
 * Who removes a file by keys goes on at the next one, or else in the field: the focus would fall to the page. After a
 * tap it has stayed where it was.
 */
function handOnFocus(item: ViewInstance | null, field: { focus(): void } | null) {
  if (!(item instanceof Element && item.contains(document.activeElement))) return;
  const buttons = item.nextElementSibling?.querySelectorAll<HTMLElement>('[role=button]') ?? [];
  ([...buttons].at(-1) ?? field)?.focus();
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
