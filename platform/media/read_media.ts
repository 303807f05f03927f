import { mediaAddress } from './media_address';

/** The longest that one step may take. A file that stalls would hold up all others. */
const PATIENCE_MS = 20_000;

/** Waits for an event of the player. Fails if the file can't be read, or if that takes too long. */
type Next = (event: string, patience?: number) => Promise<void>;

/**
 * Reads something from a file with a player that nobody sees. `uri` is a server's address or a local path. Afterwards the
 * player gives back its decoder and its connection.
 */
export async function readMedia<Player extends HTMLMediaElement, Result>(
  player: Player,
  uri: string,
  read: (next: Next) => Promise<Result>,
): Promise<Result> {
  try {
    player.preload = 'metadata';
    player.src = mediaAddress(uri);
    return await read((event, patience = PATIENCE_MS) => nextOf(player, event, patience));
  } finally {
    player.removeAttribute('src');
    player.load();
  }
}

function nextOf(player: HTMLMediaElement, event: string, patience: number) {
  const waiting = new AbortController();
  const { signal } = waiting;
  return new Promise<void>((resolve, reject) => {
    player.addEventListener(event, () => resolve(), { signal });
    player.addEventListener('error', () => reject(new Error(`The file can't be read: ${player.error?.message}`)), {
      signal,
    });
    const timer = setTimeout(() => reject(new Error('The file takes too long')), patience);
    signal.addEventListener('abort', () => clearTimeout(timer));
  }).finally(() => waiting.abort());
}
