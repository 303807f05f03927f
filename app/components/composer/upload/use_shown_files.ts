import { existsAsKnown } from '@platform/files/files';
import { useEffect, useState } from 'react';
import { buildFileUrl } from '@/actions/remote/file';
import { useServerUrl } from '@/hooks/server_context';
import type { ApiFileInfo } from '@/types/file';

/**
 * Replaces missing copies of a draft's files by the uploaded ones on the server. A draft may exist longer than the
 * copies on the device.
 */
export function useShownFiles(files: readonly ApiFileInfo[]): ApiFileInfo[] {
  const serverUrl = useServerUrl();
  const [lost, setLost] = useState<readonly string[]>([]);

  useEffect(() => {
    for (const { id, localPath } of files) {
      if (!id || !localPath) continue;
      void existsAsKnown(localPath)
        .catch(() => false)
        .then((exists) => exists || setLost((ids) => (ids.includes(id) ? ids : [...ids, id])));
    }
  }, [files]);

  return files.map((file) =>
    file.id && lost.includes(file.id) ? { ...file, localPath: '', uri: buildFileUrl(serverUrl, file.id) } : file,
  );
}
