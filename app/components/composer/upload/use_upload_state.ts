import { useSyncExternalStore } from 'react';
import { DraftUploadManagerSingleton, uploadStateOf } from '@/managers/draft_upload_manager';
import type { ApiFileInfo } from '@/types/file';

const { subscribe } = DraftUploadManagerSingleton;

export const useUploadState = (file: ApiFileInfo) => useSyncExternalStore(subscribe, () => uploadStateOf(file));

/** Whether any of the files is still on its way. */
export const useIsUploading = (files: readonly ApiFileInfo[]) =>
  useSyncExternalStore(subscribe, () => files.some((file) => uploadStateOf(file) === 'running'));
