import { useId, useMemo, useRef, useState } from 'react';
import { FlatList, View } from 'react-native';
import { useImageAttachments } from '@/components/file/use_image_attachments';
import { getChannelNamesWithID, getOrderedFileInfos, getOrderedGalleryItems } from '@/components/gallery/file_order';
import { GalleryInit } from '@/components/gallery/GalleryInit';
import { openGalleryAtIndex } from '@/components/gallery/open_gallery';
import { NoResultsWithTerm } from '@/components/search/NoResultsWithTerm';
import { ResultCount } from '@/components/search/ResultCount';
import { TabTypes } from '@/constants/search_tabs';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import type { ApiFileInfo } from '@/types/file';
import type { Clock } from '@/utils/time/time_text';
import { secureGetFromRecord } from '@/utils/values';
import { FileResult } from './FileResult';
import { NoResults } from './NoResults';
import { type FileRun, Toasts } from './Toasts';

interface Props {
  /** Pass the same array while it contains the same files. */
  fileInfos: readonly ApiFileInfo[];
  fileChannels: readonly { id: string; displayName: string }[];
  clock: Clock;
  canDownloadFiles: boolean;
  publicLinkEnabled: boolean;
  searchValue: string;
  /** Whether all files are from one channel, whose name is then left out. */
  isChannelFiles?: boolean;
  isFilterEnabled?: boolean;
}

/** The files that a search has found, newest first. A press opens a gallery of all of them. */
export function FileResults({ fileInfos, fileChannels, clock, canDownloadFiles, publicLinkEnabled, ...props }: Props) {
  const galleryIdentifier = `search-files-location-${useId()}`;
  const { files, ...gallery } = useOrderedFiles(galleryIdentifier, fileInfos);
  const channelNames = useMemo(() => getChannelNamesWithID(fileChannels), [fileChannels]);
  const [runs, setRuns] = useState<readonly FileRun[]>([]);
  const lastRun = useRef(0);

  function start(file: ApiFileInfo, action: FileRun['action']) {
    const run = { file, action, number: ++lastRun.current };
    setRuns((running) => [...running, run]);
  }

  const renderItem = ({ item, index }: { item: ApiFileInfo; index: number }) => (
    <FileResult
      {...gallery}
      {...{ index, galleryIdentifier, clock, canDownloadFiles, publicLinkEnabled }}
      fileInfo={item}
      channelName={props.isChannelFiles ? undefined : secureGetFromRecord(channelNames, item.channel_id ?? '')}
      onAction={(action) => start(item, action)}
    />
  );
  return (
    <GalleryInit galleryIdentifier={galleryIdentifier}>
      <View style={{ flex: 1 }}>
        <FlatList
          data={files}
          renderItem={renderItem}
          contentContainerStyle={{ flexGrow: 1, paddingBottom: 10 }}
          initialNumToRender={10}
          maxToRenderPerBatch={5}
          ListHeaderComponent={<ResultCount count={files.length} />}
          ListEmptyComponent={
            props.isChannelFiles && !props.searchValue ? (
              <NoResults isFilterEnabled={props.isFilterEnabled} />
            ) : (
              <NoResultsWithTerm term={props.searchValue} type={TabTypes.FILES} />
            )
          }
          testID="search_results.file_list"
        />
        <Toasts runs={runs} onDone={(done) => setRuns((running) => running.filter((run) => run !== done))} />
      </View>
    </GalleryInit>
  );
}

function useOrderedFiles(galleryIdentifier: string, fileInfos: readonly ApiFileInfo[]) {
  const { images, nonImages } = useImageAttachments(fileInfos);
  const { forGallery, ...ordered } = useMemo(() => {
    const files = getOrderedFileInfos([...images, ...nonImages]);
    // The entries are replaced without rendering, since this list is only read when the gallery opens.
    const forGallery = [...files];
    const updateFileForGallery = (index: number, file: ApiFileInfo) => {
      forGallery[index] = file;
    };
    return { files, forGallery, updateFileForGallery };
  }, [images, nonImages]);
  const onPress = usePreventDoubleTap((index: number) =>
    openGalleryAtIndex(galleryIdentifier, index, { items: getOrderedGalleryItems(forGallery) }),
  );
  return { ...ordered, onPress };
}
