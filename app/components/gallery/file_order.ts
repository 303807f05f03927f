/** Sorts files for a list and its gallery. Both use the same order, so that an index means the same file. */
import type { ApiFileInfo } from '@/types/file';
import { fileToGalleryItem } from './gallery_item';

/** Sorts the given array itself, newest first. */
export const getOrderedFileInfos = (files: ApiFileInfo[]) =>
  files.sort((a, b) => (b.create_at ?? 0) - (a.create_at ?? 0));

/** The places of the files in the list, by their ids. @public */
export const getFileInfosIndexes = (files: readonly ApiFileInfo[]): Record<string, number> =>
  Object.fromEntries(files.flatMap(({ id }, index) => (id ? [[id, index]] : [])));

export const getOrderedGalleryItems = (files: readonly ApiFileInfo[]) =>
  files.map((file) => fileToGalleryItem(file, { authorId: file.user_id }));

export const getChannelNamesWithID = (
  channels: readonly { id: string; displayName: string }[],
): Record<string, string> => Object.fromEntries(channels.map(({ id, displayName }) => [id, displayName]));

/** How many options a file's menu has. "Open in channel" is always there. */
export const getNumberFileMenuOptions = ({
  canDownloadFiles,
  publicLinkEnabled,
}: {
  canDownloadFiles: boolean;
  publicLinkEnabled: boolean;
}) => 1 + Number(canDownloadFiles) + Number(publicLinkEnabled);
