/**
 * Replies that were typed in notifications. Each is stored until the server has it or it is a draft: the service worker
 * may end while it sends, and the notification of a failure may be swept away, or tapped while no page listens.
 */
import type { PushNotification } from './notification';

const CACHE = 'replies';

const addressOf = ({ identifier }: PushNotification) => `/replies/${identifier}`;

/**
 * Stores the reply while `send` runs, and for longer unless that gives true. `isKept` is false if the device is too full
 * for it.
 */
export const keepUntilSent = (reply: PushNotification, send: () => Promise<boolean>) =>
  navigator.locks.request(addressOf(reply), async () => {
    const isKept = await keep(reply).catch(() => false);
    const isSent = await send().catch(() => false);
    if (isKept && isSent) await (await caches.open(CACHE)).delete(addressOf(reply));
    return { isSent, isKept };
  });

async function keep(reply: PushNotification) {
  const cache = await caches.open(CACHE);
  await cache.put(addressOf(reply), Response.json(reply));
  return true;
}

/**
 * Calls `take` with each kept reply to a message of the server, and forgets those for which it gives true. Leaves out
 * what is being sent or taken already.
 */
export async function handOverReplies(serverUrl: string, take: (reply: PushNotification) => Promise<boolean>) {
  const cache = await globalThis.caches?.open(CACHE).catch(() => undefined); // private windows may refuse it
  if (!cache) return;
  const read = async (url: string): Promise<PushNotification | undefined> => (await cache.match(url))?.json();
  for (const { url } of await cache.keys()) {
    // Looked at before it is locked, or the call for another server, which runs beside this one, would leave it out.
    if ((await read(url))?.payload.server_url !== serverUrl) continue;
    await navigator.locks.request(new URL(url).pathname, { ifAvailable: true }, async (lock) => {
      const reply = lock && (await read(url));
      if (reply && (await take(reply))) await cache.delete(url);
    });
  }
}
