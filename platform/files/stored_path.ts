/** The service worker answers with local files under this path. */
export const FILES_ADDRESS = '/files/';

/**
 * WebKit refuses a name of more than 255 bytes. Apple's disks may store an accent apart from its letter, which takes
 * more bytes.
 */
const LONGEST_BYTES = 200;

/**
 * The names under which a path's folders and its file are stored in the browser's file system. Paths come with and
 * without "file://", percent-escaped and plain.
 */
export function storedNames(path: string) {
  const names = path.replace(/^file:\/\//, '').split('/');
  return names.filter(Boolean).map((name) => storable(unescaped(name)));
}

/** The last name of a path, as a person knows it. */
export const nameOf = (path: string) => unescaped(path.slice(path.lastIndexOf('/') + 1));

/** A name like "50%.pdf" holds no valid escape, and stays as it is. */
function unescaped(name: string) {
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

/** Browsers refuse a backslash and the names "." and "..". */
const storable = (name: string) => shortened(name.replace(/[%/\\]|^\.{1,2}$/g, encodeFully));

/**
 * Cuts a long name. It keeps the extension, which gives a file its type, and ends in a checksum, since two names may
 * differ only in what is cut.
 */
function shortened(name: string) {
  if (bytesIn(name) <= LONGEST_BYTES) return name;
  const end = `~${checksum(name)}${/\.\w{1,10}$/.exec(name)?.[0] ?? ''}`;
  let start = '';
  for (const character of name) {
    if (bytesIn(start + character + end) > LONGEST_BYTES) break;
    start += character;
  }
  return start + end;
}

const bytesIn = (text: string) => new TextEncoder().encode(text.normalize('NFD')).length;

/** The checksum "FNV-1a". */
function checksum(text: string) {
  let sum = 0x811c9dc5;
  for (const byte of new TextEncoder().encode(text)) sum = Math.imul(sum ^ byte, 0x01000193);
  return (sum >>> 0).toString(36);
}

const encodeFully = (text: string) =>
  Array.from(text, (character) => `%${character.charCodeAt(0).toString(16)}`).join('');
