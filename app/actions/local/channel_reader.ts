import type { Database } from '@/database/objects/database';

/** Ends when the channel's screen has what it shows first. Never fails. */
type ChannelReader = (database: Database, channelId: string) => Promise<unknown>;

/** In milliseconds. A store that takes longer fills a screen that is on its way already. */
const PATIENCE = 50;

let reader: ChannelReader | undefined;

/** Gives the call that takes the reader away again. */
export function registerChannelReader(read: ChannelReader): () => void {
  reader = read;
  return () => {
    reader = undefined;
  };
}

/** Begins to read a channel for its screen, which is then drawn once, with its posts, and not first without them. */
export const readChannelAhead = (database: Database, channelId: string) =>
  reader && Promise.race([reader(database, channelId), new Promise((resolve) => setTimeout(resolve, PATIENCE))]);
