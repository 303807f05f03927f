/**
 * The app's own files, in the browser's private file system. A path looks like "file:///cache/folder/name.pdf", and
 * "file://" may be missing.
 */
import { loadPatiently } from '@platform/device/load_patiently';
import { findEntry, isFile, isFolder, openFolder } from './entries';
import { FILES_ADDRESS, nameOf, storedNames } from './stored_path';

/** The folder for files that can be fetched again. */
export const cacheDirectory = 'file:///cache/';
export const documentDirectory = 'file:///documents/';

/**
 * Finds the folder of a copy that `copyIn` made: "file:///cache/SERVER/picked/TIME-ID". In earlier versions all servers
 * shared "file:///cache/picked/".
 */
const COPY = /^file:\/\/\/cache\/([^/]+\/)?picked\/[^/]+(?=\/)/;
const KEPT_MS = 30 * 86_400_000;

export interface FileInfo {
  exists: boolean;
  /** In bytes. A folder has the size of all its files. */
  size: number;
}

export async function info(path: string): Promise<FileInfo> {
  const entry = await findEntry(storedNames(path));
  return { exists: Boolean(entry), size: entry ? await sizeOf(entry) : 0 };
}

export const exists = async (path: string) => Boolean(await findEntry(storedNames(path)));

/** Paths that `existsAsKnown` has found. Cleared whenever a file is removed or moved. */
const found = new Set<string>();

/** Like `exists`, but remembers the files that it has found, for lists that mustn't wait for the disk. */
export async function existsAsKnown(path: string) {
  if (!found.has(path) && (await exists(path))) found.add(path);
  return found.has(path);
}

/** Removes a file, or a folder with all that it holds. Does nothing when there is none. */
export async function remove(path: string) {
  const { folder, name } = place(path);
  const entry = await findEntry(folder);
  if (isFolder(entry) && (await findEntry([...folder, name]))) await entry.removeEntry(name, { recursive: true });
  found.clear();
}

/** Removes all that a folder holds, except the files with these paths. */
export async function empty(path: string, except: readonly string[] = []) {
  const kept = except.map((file) => `${storedNames(file).join('/')}/`);
  const clear = async (names: string[]) => {
    const folder = await findEntry(names);
    if (!isFolder(folder)) return;
    for await (const name of folder.keys()) {
      const inner = [...names, name];
      if (kept.some((file) => file.startsWith(`${inner.join('/')}/`))) await clear(inner);
      else await folder.removeEntry(name, { recursive: true });
    }
  };
  await clear(storedNames(path));
  found.clear();
}

/** Leaves out the file's name, which may be private, since errors are logged. */
const noFile = (path: string) => new Error(`There is no such file in ${path.slice(0, path.lastIndexOf('/'))}`);

/** Moves a file to another folder or name, and replaces a file that is there. */
export async function move(from: string, to: string) {
  const entry = await findEntry(storedNames(from));
  if (!isFile(entry)) throw noFile(from);
  const { folder, name } = place(to);
  await entry.move(await openFolder(folder), name);
  found.clear();
}

/** Gives the file the name that its path says, even if it is stored under a shortened one. */
export async function read(path: string): Promise<File> {
  const entry = await findEntry(storedNames(path));
  if (!isFile(entry)) throw noFile(path);
  const file = await entry.getFile();
  const name = nameOf(path);
  return file.name === name ? file : new File([file], name, { type: file.type, lastModified: file.lastModified });
}

/**
 * Writes a file whole or not at all: it gets its name only when it is complete. Fails with a "QuotaExceededError" when
 * the disk is full.
 */
export async function write(path: string, content: string | Blob) {
  const { folder, name } = place(path);
  const parent = await openFolder(folder);
  const unfinished = crypto.randomUUID();
  const file = await parent.getFileHandle(unfinished, { create: true });
  try {
    const blob = new Blob([content]);
    await ('createWritable' in file ? fill(file, blob) : fillInWorker([...folder, unfinished], blob));
    await file.move(parent, name);
  } catch (error) {
    await parent.removeEntry(unfinished);
    throw error;
  }
}

/**
 * Copies a picked file into `folder`, since the browser forgets the file with the page. Gives the copy's path. In the
 * copy's name each accent is joined to its letter: a Mac may store them apart, and then no search on other devices
 * finds the name.
 */
export async function copyIn(file: File, folder: string) {
  const place = `${folder}/picked/`;
  await Promise.all([place, `${cacheDirectory}picked/`].map(removeOldCopies));
  const path = `${place}${Date.now()}-${crypto.randomUUID()}/${file.name.normalize('NFC').replaceAll('%', '%25')}`;
  await write(path, file);
  return path;
}

/** Deletes a copy that `copyIn` made. Leaves any other file alone. */
export async function removeCopy(path: string) {
  const [folder] = COPY.exec(path) ?? [];
  if (folder) await remove(folder);
}

/** The file's address for `src`. The service worker answers with the file, or the part of it that a player asks for. */
export const addressOf = (path: string) => FILES_ADDRESS + storedNames(path).map(encodeURIComponent).join('/');

async function fill(file: FileSystemFileHandle, blob: Blob) {
  const writable = await file.createWritable();
  // Reserves the space first. On a full disk that gives the "QuotaExceededError", while writing the blob fails without
  // a reason.
  await writable.truncate(blob.size);
  await writable.write(blob);
  await writable.close();
}

/**
 * Safari before version 26 has no `createWritable`, and writes files only in a worker:
 * https://developer.mozilla.org/en-US/docs/Web/API/FileSystemFileHandle/createWritable
 */
async function fillInWorker(names: string[], blob: Blob) {
  const error = await loadPatiently(() => askWorker(names, blob));
  if (error) throw error;
}

/**
 * Gives the error that the worker met, or null when the file is written. Fails when the worker's code can't be loaded.
 */
function askWorker(names: string[], blob: Blob) {
  const worker = new Worker(new URL('./write.worker.ts', import.meta.url), { type: 'module' });
  return new Promise<Error | null>((resolve, reject) => {
    worker.onmessage = ({ data }) => resolve(data);
    worker.onerror = () => reject(new TypeError('The file worker does not load'));
    worker.postMessage({ names, blob });
  }).finally(() => worker.terminate());
}

function place(path: string) {
  const folder = storedNames(path);
  const name = folder.pop();
  if (!name) throw new Error('A file needs a name');
  return { folder, name };
}

async function sizeOf(entry: FileSystemHandle): Promise<number> {
  if (isFile(entry)) return (await entry.getFile()).size;
  if (!isFolder(entry)) return 0;
  let size = 0;
  for await (const inner of entry.values()) size += await sizeOf(inner);
  return size;
}

/** Removes copies that are older than `KEPT_MS`, for which nobody has called `removeCopy`. */
async function removeOldCopies(place: string) {
  const copies = await openFolder(storedNames(place));
  for await (const name of copies.keys()) {
    if (Number.parseInt(name, 10) < Date.now() - KEPT_MS) await remove(place + name);
  }
}
