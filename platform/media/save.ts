import { read } from '@platform/files/files';

/** Hands a local file to the browser's downloads, under `name` or its own. Fails when there is no such file. */
export async function saveFile(path: string, name?: string) {
  download(await read(path), name);
}

/** Saves a picture or a video. A page can't reach the photo library, so it goes to the downloads too. */
export const saveImageOrVideo = (path: string, name?: string) => saveFile(path, name);

export function download(file: File, name?: string) {
  const href = URL.createObjectURL(file);
  Object.assign(document.createElement('a'), { href, download: name || file.name }).click();
  setTimeout(() => URL.revokeObjectURL(href), 60_000); // the download may not have begun yet
}
