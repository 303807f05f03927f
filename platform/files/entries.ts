/** Files and folders in the browser's private file system, apart from the databases. Pages and service worker use them. */

const root = async () => (await navigator.storage.getDirectory()).getDirectoryHandle('files', { create: true });

/** Opens the folder with this path, and creates each folder of it that is missing. */
export async function openFolder(names: readonly string[]) {
  let folder = await root();
  for (const name of names) folder = await folder.getDirectoryHandle(name, { create: true });
  return folder;
}

/** The file or folder with this path, if there is one. */
export async function findEntry(names: readonly string[]): Promise<FileSystemHandle | undefined> {
  let entry: FileSystemHandle | undefined = await root();
  for (const name of names) {
    if (!isFolder(entry)) return undefined;
    entry = await findIn(entry, name);
  }
  return entry;
}

async function findIn(folder: FileSystemDirectoryHandle, name: string) {
  return (await orNothing(folder.getFileHandle(name))) ?? (await orNothing(folder.getDirectoryHandle(name)));
}

export const isFolder = (entry?: FileSystemHandle): entry is FileSystemDirectoryHandle => entry?.kind === 'directory';

export const isFile = (entry?: FileSystemHandle): entry is FileSystemFileHandle => entry?.kind === 'file';

/** Gives undefined for what doesn't exist. Passes on any other failure. */
async function orNothing<T>(finding: Promise<T>) {
  try {
    return await finding;
  } catch (error) {
    if (error instanceof DOMException && /^(NotFound|TypeMismatch)Error$/.test(error.name)) return undefined;
    throw error;
  }
}
