import { readMedia } from './read_media';

/** So many lengths are read at once. More would keep a slow line from all else. */
const AT_ONCE = 3;
/** Reading a whole recording may take a while on a slow line. */
const WHOLE_FILE_MS = 300_000;
/** Beyond the end of any recording, in seconds. */
const FAR = 1e9;

const running: Promise<unknown>[] = [];

/**
 * Reads how many seconds a sound lasts: Infinity for a recording without a length, as browsers make them. Resolves to
 * undefined if that takes too long, or if nobody wants to know by the time it is its turn. Fails if the sound can't be
 * played.
 */
export async function readSoundLength(uri: string, isWanted: () => boolean): Promise<number | undefined> {
  while (running.length >= AT_ONCE) await Promise.race(running);
  if (!isWanted()) return undefined;
  const player = new Audio();
  const length = readMedia(player, uri, async (next) => {
    await next('loadedmetadata').catch((error) => {
      if (player.error) throw error; // otherwise the line is slow
    });
    return player.duration || undefined;
  });
  const turn = length.catch(() => {}).then(() => void running.splice(running.indexOf(turn), 1));
  running.push(turn);
  return length;
}

/** Finds the length of a recording that has none, by reading it to its end. */
export function findSoundLength(uri: string): Promise<number> {
  const player = new Audio();
  return readMedia(player, uri, async (next) => {
    await next('loadedmetadata');
    player.currentTime = FAR;
    while (!Number.isFinite(player.duration)) await next('durationchange', WHOLE_FILE_MS);
    return player.duration;
  });
}
