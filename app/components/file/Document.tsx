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

/** Draws its children as they are. Its holder tells it of a press, which opens the file where the server allows that. */
export function Document({ ref, file, canDownloadFiles, downloadAndPreviewFile, children }: Props) {
  const intl = useIntl();
  useImperativeHandle(ref, () => ({
    handlePreviewPress: () => (canDownloadFiles ? downloadAndPreviewFile(file) : alertDownloadDocumentDisabled(intl)),
  }));
  return children;
}
