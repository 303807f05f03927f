import { memo, use, useEffect, useId, useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import { GalleryInit } from '@/components/gallery/GalleryInit';
import { fileToGalleryItem } from '@/components/gallery/gallery_item';
import { openGalleryAtIndex } from '@/components/gallery/open_gallery';
import { usePictureRoom } from '@/components/picture/use_picture_room';
import { Events } from '@/constants';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { OpenListContext } from '@/hooks/open_list';
import { useKept } from '@/hooks/use_store';
import type { ApiFileInfo } from '@/types/file';
import { DeviceEvents } from '@/utils/device_events';
import { File, hasThumbnail } from './File';
import { useImageAttachments } from './use_image_attachments';

export interface FilesProps {
  /** Pass the same array while it contains the same files. */
  filesInfo: readonly ApiFileInfo[];
  /** The id of a post or a draft. */
  postId?: string;
  authorId?: string;
  postProps?: Record<string, unknown>;
  location: string;
  isReplyPost: boolean;
  /** The measured width of the post's body, or 0 before that. */
  layoutWidth?: number;
  /** Whether the post couldn't be sent. */
  failed?: boolean;
  canDownloadFiles: boolean;
  publicLinkEnabled: boolean;
}

const MOST_IN_ROW = 4;
const SPARE_WIDTH = 6;

/** The thumbnails in one row, and each other file in its own row. A press opens a gallery of all files. */
export const Files = memo(function Files(props: FilesProps) {
  const { filesInfo, postId, location, layoutWidth, canDownloadFiles, publicLinkEnabled } = props;
  const ownId = useId();
  const galleryIdentifier = `${postId ?? ownId}-fileAttachments-${location}`;
  const { images, nonImages } = useImageAttachments(filesInfo);
  const gallery = useFilesGallery(galleryIdentifier, images, { nonImages, props });
  const inViewPort = useWasInView(`${location}-${postId}`);
  const room = usePictureRoom(0, { isReplyPost: props.isReplyPost });
  const wrapperWidth = layoutWidth || room - SPARE_WIDTH;

  const shared = { galleryIdentifier, canDownloadFiles, publicLinkEnabled, inViewPort, wrapperWidth };
  const cells = [...images, ...nonImages].map((file, index) => ({ ...shared, ...gallery, file, index }));
  const thumbnails = cells.filter(({ file }) => hasThumbnail(file, { publicLinkEnabled }));
  const others = cells.filter((cell) => !thumbnails.includes(cell));
  const hidden = (at: number) => (at === MOST_IN_ROW - 1 ? thumbnails.length - MOST_IN_ROW : 0);
  return (
    <GalleryInit galleryIdentifier={galleryIdentifier}>
      <View style={[styles.files, props.failed && styles.failed]} testID="files">
        {thumbnails.length > 0 && (
          <View style={[styles.row, thumbnails.length > 1 && { width: wrapperWidth }]}>
            {thumbnails.slice(0, MOST_IN_ROW).map((cell, at) => (
              <View key={keyOf(cell.file)} style={styles.cell}>
                <File {...cell} isSingleImage={thumbnails.length === 1} nonVisibleImagesCount={hidden(at)} />
              </View>
            ))}
          </View>
        )}
        {others.map((cell) => (
          <File {...cell} key={keyOf(cell.file)} />
        ))}
      </View>
    </GalleryInit>
  );
});

/** Files that are still being uploaded have no `id`. */
const keyOf = ({ id, clientId, localPath }: ApiFileInfo) => id || clientId || localPath;

interface UseFilesGalleryOptions {
  nonImages: ApiFileInfo[];
  props: Pick<FilesProps, 'authorId' | 'postProps'>;
}

function useFilesGallery(
  identifier: string,
  images: ApiFileInfo[],
  { nonImages, props: { authorId, postProps } }: UseFilesGalleryOptions,
) {
  // The entries are replaced without rendering, since this list is only read when the gallery opens.
  const { files, updateFileForGallery } = useMemo(() => {
    const files = [...images, ...nonImages];
    const updateFileForGallery = (index: number, file: ApiFileInfo) => {
      files[index] = file;
    };
    return { files, updateFileForGallery };
  }, [images, nonImages]);
  const onPress = usePreventDoubleTap((index: number) => {
    const items = files.map((file) => fileToGalleryItem(file, { authorId, postProps }));
    openGalleryAtIndex(identifier, index, { items });
  });
  return { onPress, updateFileForGallery };
}

function useWasInView(key: string) {
  const [wasInView, setWasInView] = useKept(use(OpenListContext).seenFiles, key);
  useEffect(() => {
    if (wasInView) return undefined;
    const listener = DeviceEvents.addListener(Events.ITEM_IN_VIEWPORT, (inView) => {
      if (key in inView) setWasInView(true);
    });
    return () => listener.remove();
  }, [key, wasInView, setWasInView]);
  return wasInView;
}

const styles = StyleSheet.create({
  files: { gap: 10, marginBottom: 4, marginTop: 10 },
  failed: { opacity: 0.5 },
  row: { flexDirection: 'row', gap: 8, marginTop: 5, maxWidth: '100%' },
  cell: { flex: 1 },
});
