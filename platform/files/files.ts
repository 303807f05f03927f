/**
 * The phone's files. They lie in the browser's private file system; a path looks like "file:///cache/folder/name.pdf",
 * and "file://" may be missing.
 */
import { findEntry, isFile, isFolder, openFolder } from './entries';
import { FILES_ADDRESS, nameOf, storedNames } from './stored_path';

/** For what can be fetched again. */
export const cacheDirectory = 'file:///cache/';
export const documentDirectory = 'file:///documents/';

const PICKED = `${cacheDirectory}picked/`; // each copy in a folder that begins with its time
const KEPT_MS = 30 * 86_400_000;

export interface FileInfo {
  exists: boolean;
  /** In bytes; of a folder, what all its files hold. */
  size: number;
}

export async function info(path: string): Promise<FileInfo> {
  const entry = await findEntry(storedNames(path));
  return { exists: Boolean(entry), size: entry ? await sizeOf(entry) : 0 };
}

export const exists = async (path: string) => Boolean(await findEntry(storedNames(path)));

/** Emptied whenever something is removed or moved. */
const found = new Set<string>();

/** As `exists`, but asks the disk only once about what is there: for lists that must not wait. */
export async function existsAsKnown(path: string) {
  if (!found.has(path) && (await exists(path))) found.add(path);
  return found.has(path);
}

/** With all that a folder holds. What is missing is removed already. */
export async function remove(path: string) {
  const { folder, name } = place(path);
  const entry = await findEntry(folder);
  if (isFolder(entry) && (await findEntry([...folder, name]))) await entry.removeEntry(name, { recursive: true });
  found.clear();
}

/** A folder, with those above it. */
export async function create(path: string) {
  await openFolder(storedNames(path));
}

/** A file, to another folder or name; takes the place of a file that is there. */
export async function move(from: string, to: string) {
  const entry = await findEntry(storedNames(from));
  if (!isFile(entry)) throw new Error(`There is no file ${from}`);
  const { folder, name } = place(to);
  await entry.move(await openFolder(folder), name);
  found.clear();
}

/** Under its own name, whatever it is stored as. */
export async function read(path: string): Promise<File> {
  const entry = await findEntry(storedNames(path));
  if (!isFile(entry)) throw new Error(`There is no file ${path}`);
  const file = await entry.getFile();
  const name = nameOf(path);
  return file.name === name ? file : new File([file], name, { type: file.type, lastModified: file.lastModified });
}

/**
 * Writes a file whole or not at all: until it is complete, nothing lies at the path. Fails with a "QuotaExceededError"
 * when the disk is full.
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

/** Keeps a file that was picked, which the browser would forget with the page. Gives its path. */
export async function copyIn(file: File) {
  await removeOldCopies();
  const path = `${PICKED}${Date.now()}-${crypto.randomUUID()}/${file.name.replaceAll('%', '%25')}`;
  await write(path, file);
  return path;
}

/** Deletes what `copyIn` made. Any other file is left alone. */
export async function removeCopy(path: string) {
  const [folder] = path.startsWith(PICKED) ? path.slice(PICKED.length).split('/') : [];
  if (folder) await remove(PICKED + folder);
}

/** For `src`: the service worker answers with the file, or the part of it that a player asks for. */
export const addressOf = (path: string) => FILES_ADDRESS + storedNames(path).map(encodeURIComponent).join('/');

async function fill(file: FileSystemFileHandle, blob: Blob) {
  const writable = await file.createWritable();
  await writable.truncate(blob.size); // takes the room at once, since a blob that finds none fails without the reason
  await writable.write(blob);
  await writable.close();
}

/** Before iOS 26 only a worker can write. */
function fillInWorker(names: string[], blob: Blob) {
  const worker = new Worker(new URL('./write.worker.ts', import.meta.url), { type: 'module' });
  return new Promise<void>((resolve, reject) => {
    worker.onmessage = ({ data: error }) => (error ? reject(error) : resolve());
    worker.onerror = () => reject(new Error('The file worker does not load'));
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

/** Whoever sent a file has no further use for its copy, but nobody says so. */
async function removeOldCopies() {
  const copies = await openFolder(storedNames(PICKED));
  for await (const name of copies.keys()) {
    if (Number.parseInt(name, 10) < Date.now() - KEPT_MS) await remove(PICKED + name);
  }
}
