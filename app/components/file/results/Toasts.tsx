import { CopyPublicLink } from '@/components/file/CopyPublicLink';
import { DownloadWithAction } from '@/components/file/DownloadWithAction';
import { fileToGalleryItem } from '@/components/gallery/gallery_item';
import type { ApiFileInfo } from '@/types/file';

/** An action that the user has chosen for a file. It exists until its toast has gone. */
export interface FileRun {
  number: number;
  file: ApiFileInfo;
  action: 'downloading' | 'copying';
}

/** Draws a toast for each action, since a toast also performs its action. The newest is on top. */
export function Toasts({ runs, onDone }: { runs: readonly FileRun[]; onDone: (run: FileRun) => void }) {
  return runs.map((run) => {
    const toast = { galleryView: false, item: fileToGalleryItem(run.file), setAction: () => onDone(run) };
    return run.action === 'copying' ? (
      <CopyPublicLink key={run.number} {...toast} />
    ) : (
      <DownloadWithAction key={run.number} {...toast} action={run.action} />
    );
  });
}
