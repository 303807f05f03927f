/** Where local files are served from, for pages to show. */
export const FILES_ADDRESS = '/files/';

/**
 * The names under which a path lies in the browser's file system, folder by folder. Paths come with and without
 * "file://", percent-escaped and plain.
 */
export function storedNames(path: string) {
  const names = path.replace(/^file:\/\//, '').split('/');
  return names.filter(Boolean).map((name) => storable(unescaped(name)));
}

/** The last name of a path, as a person knows it. */
export const nameOf = (path: string) => unescaped(path.slice(path.lastIndexOf('/') + 1));

/** "50%.pdf" is no escape. */
function unescaped(name: string) {
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

/** Browsers refuse a backslash and the names "." and "..". */
const storable = (name: string) => name.replace(/[%/\\]|^\.{1,2}$/g, encodeFully);

const encodeFully = (text: string) =>
  Array.from(text, (character) => `%${character.charCodeAt(0).toString(16)}`).join('');
