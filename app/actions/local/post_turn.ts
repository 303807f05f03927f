import { inTurn } from '@/utils/async/in_turn';

/**
 * Runs work that stores posts, threads or counts of unread messages, one after the other for each server. Such work
 * first reads the stored state (counts, stretches of posts) and would otherwise overwrite another's changes. Finish
 * requests before calling this, since new messages wait for it too. `in_turn.ts` tells which turns may be nested.
 */
export const inPostTurn = <T>(serverUrl: string, store: () => Promise<T>): Promise<T> =>
  inTurn('posts', serverUrl, store);

/**
 * Makes a function that passes items to `handle` in the next post turn, together with all items that it gets before
 * that turn comes.
 */
export function inSharedPostTurn<Item, Result>(handle: (serverUrl: string, items: Item[]) => Promise<Result>) {
  const waiting = new Map<string, { items: Item[]; handled: Promise<Result> }>();
  return (serverUrl: string, added: readonly Item[]): Promise<Result> => {
    const earlier = waiting.get(serverUrl);
    if (earlier) {
      earlier.items.push(...added);
      return earlier.handled;
    }
    const items = [...added];
    const handled = inPostTurn(serverUrl, () => {
      waiting.delete(serverUrl);
      return handle(serverUrl, items);
    });
    waiting.set(serverUrl, { items, handled });
    return handled;
  };
}
