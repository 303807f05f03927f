import { findSoundLength, readSoundLength } from '@platform/media/sound_length';
import { SoundPlayer } from '@platform/media/sound_player';
import { debounceTime, of, type Subscription, switchMap } from 'rxjs';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { observeFileById } from '@/database/queries/file';
import { observePost } from '@/database/queries/post';
import { OpenLists } from '@/state/open_lists';
import { keyedStore } from '@/state/store';
import type { ApiFileInfo } from '@/types/file';
import { emptyFunction } from '@/utils/general';
import { logDebug } from '@/utils/log';

/** Times are in seconds. */
export interface Sound {
  /** 0 until it is known, and Infinity for a recording that doesn't tell it. */
  length: number;
  /** Where it stands. Undefined if it was neither played nor moved since its last end. */
  at?: number;
  isPlaying: boolean;
  hasFailed: boolean;
}

/** How many milliseconds the full bar stays at the end. */
const END_DELAY = 100;
/** Milliseconds in which the server's copy of a message takes the place of the one that was sent. */
const REPLACED_MS = 500;

const sounds = keyedStore<Sound>({ length: 0, isPlaying: false, hasFailed: false });
/** The files of those that were started or moved since their list was opened. */
const begun = new Map<string, ApiFileInfo>();
let player: SoundPlayer | undefined;
/** The key of the sound that the player has. */
let current = '';
let watching: Subscription | undefined;
let searched = '';

/**
 * The sounds of all messages, by the keys that `keyOf` gives. One player plays them; the rows show and steer it, and may
 * come and go. A sound ends when its message is deleted, and when no open list has it any more.
 */
export const SoundsSingleton = {
  // A draft's file gets its id only when it has been uploaded, and may be heard by then.
  keyOf: (serverUrl: string, { clientId, id, uri }: ApiFileInfo): string => `${serverUrl} ${clientId || id || uri}`,
  get: sounds.get,
  observe: sounds.observe,

  /** Reads how long a sound is, unless the caller no longer wants to know by then. */
  async readLength(key: string, { uri = '' }: ApiFileInfo, isWanted: () => boolean): Promise<void> {
    try {
      const length = await readSoundLength(uri, () => isWanted() && !sounds.get(key).length);
      if (length) change(key, { length, hasFailed: false });
    } catch (error) {
      // A player that has it already knows better.
      if (key !== current) fail(key, error);
    }
  },

  /** Call it in a press. */
  toggle(serverUrl: string, file: ApiFileInfo): void {
    const key = SoundsSingleton.keyOf(serverUrl, file);
    const { isPlaying, at = 0, length } = sounds.get(key);
    player ??= newPlayer();
    if (isPlaying) {
      player.pause();
      return;
    }
    if (key !== current) {
      change(current, { isPlaying: false });
      current = key;
      watchMessage(serverUrl, file);
    }
    begun.set(key, file);
    change(key, { at, isPlaying: true });
    player.play(file.uri ?? '', { at, isSound: length > 0 });
  },

  /** `fraction` is from 0 to 1. Does nothing while the length isn't known. */
  seek(serverUrl: string, file: ApiFileInfo, fraction: number): void {
    const key = SoundsSingleton.keyOf(serverUrl, file);
    const at = fraction * sounds.get(key).length;
    if (!Number.isFinite(at)) return;
    begun.set(key, file);
    change(key, { at });
    if (key === current) player?.seek(at);
  },

  reset(): void {
    for (const key of begun.keys()) end(key);
    sounds.reset();
  },
};

const AT_START = { at: undefined, isPlaying: false };

const change = (key: string, values: Partial<Sound>) => sounds.set(key, { ...sounds.get(key), ...values });

function newPlayer() {
  OpenLists.watch(() => {
    for (const [key, file] of begun) if (!OpenLists.hold(file)) end(key);
  });
  return new SoundPlayer({
    onTime: (at) => sounds.get(current).isPlaying && change(current, { at }),
    onLength: (length) => (Number.isFinite(length) || !sounds.get(current).length) && change(current, { length }),
    onLoaded: () => void searchLength(current),
    onPaused: () => change(current, { isPlaying: false }),
    onEnd() {
      const key = current;
      setTimeout(() => change(key, AT_START), END_DELAY);
    },
    onError: (error) => fail(current, error),
  });
}

function end(key: string) {
  begun.delete(key);
  change(key, AT_START);
  if (key !== current) return;
  current = '';
  watching?.unsubscribe();
  player?.stop();
}

function fail(key: string, error: unknown) {
  logDebug('Unable to play a sound', error);
  end(key);
  change(key, { length: 0, hasFailed: true });
}

/** Finds the length of a recording that doesn't tell it. That reads the whole file, and so waits for the first "Play". */
async function searchLength(key: string) {
  const { uri = '' } = begun.get(key) ?? {};
  if (sounds.get(key).length !== Number.POSITIVE_INFINITY || searched === key) return;
  searched = key;
  try {
    change(key, { length: await findSoundLength(uri) });
  } catch (error) {
    logDebug('Unable to find the length of a sound', error);
    searched = '';
  }
}

function watchMessage(serverUrl: string, { id }: ApiFileInfo) {
  watching?.unsubscribe();
  const key = current;
  const server = DatabaseManagerSingleton.serverDatabases[serverUrl];
  if (!server || !id) return;
  let wasThere = false;
  watching = observeFileById(server.database, id)
    .pipe(
      switchMap((file) => (file ? observePost(server.database, file.postId) : of(undefined))),
      debounceTime(REPLACED_MS),
    )
    .subscribe({
      next(post) {
        const isThere = post !== undefined && !post.deleteAt;
        if (wasThere && !isThere) end(key);
        wasThere = isThere;
      },
      error: emptyFunction,
    });
}
