/**
 * The messages of each channel that are being handled, which takes a while when their authors have to be asked for. Who
 * reads a channel or writes there has read the messages before, too, and so has to wait for them.
 */
const arriving = new Map<string, Set<Promise<unknown>>>();

const keyOf = (serverUrl: string, channelId: string) => `${serverUrl} ${channelId}`;

export async function whileArriving(serverUrl: string, channelId: string, handling: Promise<unknown>): Promise<void> {
  const key = keyOf(serverUrl, channelId);
  const messages = arriving.get(key) ?? new Set();
  arriving.set(key, messages.add(handling));
  await Promise.allSettled([handling]);
  messages.delete(handling);
  if (!messages.size) arriving.delete(key);
}

/** Those that arrive later aren't waited for. */
export const untilArrived = (serverUrl: string, channelId: string): Promise<unknown> =>
  Promise.allSettled(arriving.get(keyOf(serverUrl, channelId)) ?? []);
