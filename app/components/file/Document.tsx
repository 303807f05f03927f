import { type ReactNode, type Ref, useImperativeHandle } from 'react';
import { useIntl } from 'react-intl';
import type { ApiFileInfo } from '@/types/file';
import { alertDownloadDocumentDisabled } from './alerts';

export interface DocumentRef {
  handlePreviewPress: () => void;
}

interface Props {
  ref?: Ref<DocumentRef>;
  file: ApiFileInfo;
  canDownloadFiles: boolean;
  downloadAndPreviewFile: (file: ApiFileInfo) => void;
  children: ReactNode;
}

/**
 * Adds `handlePreviewPress` to its children, which the parent calls when they are pressed. It opens the file if the
 * server allows downloads.
 */
export function Document({ ref, file, canDownloadFiles, downloadAndPreviewFile, children }: Props) {
  const intl = useIntl();
  useImperativeHandle(ref, () => ({
    handlePreviewPress: () => (canDownloadFiles ? downloadAndPreviewFile(file) : alertDownloadDocumentDisabled(intl)),
  }));
  return children;
}
