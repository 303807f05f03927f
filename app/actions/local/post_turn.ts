import { inTurn } from '@/utils/async/in_turn';

/**
 * Runs work that stores posts, threads or counts of unread messages, one after the other for each server. Such work
 * first reads the stored state (counts, stretches of posts) and would otherwise overwrite another's changes. Finish
 * requests before calling this, and never call it within another turn, which would wait forever.
 */
export const inPostTurn = <T>(serverUrl: string, store: () => Promise<T>): Promise<T> =>
  inTurn(`posts ${serverUrl}`, store);
