import { Platform } from '@platform/react_native/platform';
import { memo, type RefObject } from 'react';
import { ScrollView, Text, View } from 'react-native';
import { GalleryInit } from '@/components/gallery/GalleryInit';
import { fileToGalleryItem } from '@/components/gallery/gallery_item';
import { openGalleryAtIndex } from '@/components/gallery/open_gallery';
import { useServerUrl } from '@/hooks/server_context';
import { uploadStateOf } from '@/managers/draft_upload_manager';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiFileInfo } from '@/types/file';
import { UploadItem } from './UploadItem';
import { useShownFiles } from './use_shown_files';

interface Props {
  currentUserId: string;
  files: readonly ApiFileInfo[];
  uploadFileError?: string;
  channelId: string;
  rootId: string;
  field: RefObject<{ focus(): void } | null>;
}

/** The previews of a draft's files with the latest error below. Takes no space if there is neither. */
export const Uploads = memo(function Uploads({
  currentUserId,
  files,
  uploadFileError,
  channelId,
  rootId,
  field,
}: Props) {
  const styles = getStyleSheet(useTheme());
  const place = { serverUrl: useServerUrl(), channelId, rootId };
  const galleryIdentifier = `${channelId}-uploadedItems-${rootId}`;
  const shown = useShownFiles(files);
  const sent = shown.filter((file) => uploadStateOf(file) === 'sent');

  const openGallery = (index: number) => {
    const items = sent.map((file) => fileToGalleryItem(file, { authorId: currentUserId }));
    openGalleryAtIndex(galleryIdentifier, index, { items, hideActions: true });
  };

  return (
    <GalleryInit galleryIdentifier={galleryIdentifier}>
      <View style={[styles.row, shown.length > 0 && styles.filledRow]} testID="uploads">
        {shown.length > 0 && (
          <ScrollView
            horizontal
            keyboardShouldPersistTaps="handled"
            showsHorizontalScrollIndicator={false}
            style={styles.scroller}
            contentContainerStyle={styles.previews}
          >
            {shown.map((file) => (
              <UploadItem
                key={file.clientId}
                {...{ place, file, galleryIdentifier, openGallery, field }}
                index={sent.indexOf(file)}
              />
            ))}
          </ScrollView>
        )}
      </View>
      <View style={[styles.errorArea, Boolean(uploadFileError) && styles.filledErrorArea]}>
        {uploadFileError ? (
          <Text ref={bringIntoSight} role="alert" style={styles.error}>
            {uploadFileError}
          </Text>
        ) : null}
      </View>
    </GalleryInit>
  );
});

/** In a low window, the composer may have to scroll for it, but not before the row of files above has grown. */
function bringIntoSight(error: unknown) {
  setTimeout(() => error instanceof Element && error.scrollIntoView({ block: 'nearest' }), GROWTH_MS);
}

const ROW_HEIGHT = 67;
const GROWTH_MS = 300;
const GROWS = { transitionDuration: `${GROWTH_MS}ms`, transitionProperty: 'height, min-height' };

const getStyleSheet = makeStyleSheetFromTheme(({ errorTextColor }) => ({
  row: { ...GROWS, height: 0, overflow: 'hidden' },
  filledRow: { height: ROW_HEIGHT },
  scroller: { flexShrink: 0, height: ROW_HEIGHT },
  previews: { alignItems: 'flex-end', gap: 14, paddingHorizontal: 12 },
  errorArea: { ...GROWS, minHeight: 0 },
  filledErrorArea: { minHeight: 20 },
  error: {
    ...typography('Body', 75),
    color: errorTextColor,
    marginHorizontal: 12,
    marginTop: Platform.select({ ios: 4, default: 2 }),
  },
}));
