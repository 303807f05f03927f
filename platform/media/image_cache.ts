import { readNote, removeNote, writeNote } from '@platform/files/notes';

const NOTE = 'pictures-to-forget';

/**
 * Has the browser forget every picture that it keeps, of whatever server. Fails without a connection to the host;
 * `finishClearing` then does it later.
 */
export async function clearImageCache() {
  writeNote(NOTE, 'true');
  const response = await fetch('/clear-cache', { method: 'POST' });
  if (response.status !== 204) throw new Error(`The pictures are still kept: ${response.status}`);
  removeNote(NOTE);
}

/** Clears the pictures that an earlier page couldn't. Must be called at each start. */
export const finishClearing = async () => {
  if (readNote(NOTE)) await clearImageCache();
};
