import type { Database } from '@/database/objects/database';

/** Reads what a channel's screen shows first. Never rejects. */
type ChannelReader = (database: Database, channelId: string) => Promise<unknown>;

/**
 * How long the switch to a channel waits for the reader, in milliseconds. If it takes longer, the screen opens without
 * posts and fills later.
 */
const PATIENCE = 50;

let reader: ChannelReader | undefined;

/** Sets the reader, which belongs to the screens. Returns a function that removes it. */
export function registerChannelReader(read: ChannelReader): () => void {
  reader = read;
  return () => {
    reader = undefined;
  };
}

/**
 * Reads a channel's posts before its screen opens, so that the screen is drawn once with its posts, instead of first
 * without.
 */
export const readChannelAhead = (database: Database, channelId: string) =>
  reader && Promise.race([reader(database, channelId), new Promise((resolve) => setTimeout(resolve, PATIENCE))]);
