/** What another app has shared. It stays until `close`, so a reload loses nothing. */
import { addressOf, remove, write } from '@platform/files/files';
import { lookupType } from '@platform/files/mime';
import { Navigation } from '@platform/navigation/navigation';
import { Image } from '@platform/react_native/Image';
import { deleteShare, SHARED_FILES } from './abandoned_share';
import { type KeptShare, SHARE_CACHE, SHARE_KEY, sharedFileKey } from './kept_share';
import { saveVideoFrame } from './video_frame';

export interface SharedItem {
  isString: boolean;
  /** The text, or the local path of a file. */
  value: string;
  filename?: string;
  extension?: string;
  type?: string;
  /** In bytes. */
  size?: number;
  /** In pixels, for pictures and videos that the browser can read. */
  width?: number;
  height?: number;
  /** The local path of a video's still. */
  videoThumb?: string;
}

const STILL_AT_MS = 1000;

/**
 * Opened once, by `getSharedData`. When another share has replaced this one, a late `writeShareNote` still writes to
 * the old cache, and not to that of the new share.
 */
let cache: Cache | undefined;

/** One text at most, then the files in their order. Null when nothing was shared; fails when it can't be read. */
export async function getSharedData(): Promise<SharedItem[] | null> {
  cache = await caches.open(SHARE_CACHE);
  const share: KeptShare | undefined = await (await find(SHARE_KEY))?.json();
  if (!share) return null;
  await remove(SHARED_FILES);
  const files = await Promise.all(share.files.map(readFile));
  const text = sharedText(share);
  return text ? [{ isString: true, value: text }, ...files] : files;
}

/**
 * Joins the text and the address, since apps fill the three fields as they please. The address comes first, because
 * only there it gets a preview.
 */
export function sharedText({ title, text, url, files }: KeptShare) {
  if (!text && !url) return files.length ? '' : title;
  return text.includes(url) ? text : [url, text].filter(Boolean).join(' ');
}

/** Keeps a text of the share page for as long as the share itself is kept. */
export async function writeShareNote(name: string, text: string) {
  await cache?.put(noteKey(name), new Response(text));
}

export const readShareNote = async (name: string) => (await find(noteKey(name)))?.text();

/** Deletes the share and opens the app in its place. */
export async function close() {
  await Promise.allSettled([Navigation.rewindHistory(), deleteShare()]); // `clearAbandonedShare` deletes what is left
  location.replace('/');
}

const find = (key: string) => cache?.match(key);

const noteKey = (name: string) => `${SHARE_KEY}/notes/${name}`;

async function readFile({ name, type: statedType }: KeptShare['files'][number], index: number): Promise<SharedItem> {
  const content = await (await find(sharedFileKey(index)))?.blob();
  if (!content) throw new Error('A shared file is gone');
  const filename = name.normalize('NFC') || 'file';
  const value = `${SHARED_FILES}${index}/${encodeURIComponent(filename)}`;
  await write(value, content);
  const type = (statedType !== 'application/octet-stream' && statedType) || lookupType(filename) || statedType;
  const [, extension = ''] = /.\.([^.]+)$/.exec(filename) ?? [];
  // A file that can't be measured can still be sent.
  const looks = await (/^image\/(?!svg)/.test(type)
    ? sizeOfPhoto(content)
    : measure(value, type, `${SHARED_FILES}${index}.jpg`)
  ).catch(() => undefined);
  return { isString: false, value, filename, extension, type, size: content.size, ...looks };
}

/** The service worker would answer with a smaller photo. */
async function sizeOfPhoto(content: Blob) {
  const address = URL.createObjectURL(content);
  return Image.getSize(address).finally(() => URL.revokeObjectURL(address));
}

async function measure(path: string, type: string, stillPath: string) {
  if (type.startsWith('image/')) return Image.getSize(addressOf(path));
  if (!type.startsWith('video/')) return undefined;
  const { width, height } = await saveVideoFrame(path, STILL_AT_MS, stillPath);
  return { width, height, videoThumb: stillPath };
}
