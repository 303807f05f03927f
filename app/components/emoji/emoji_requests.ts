import { fetchCustomEmojiInBatch } from '@/actions/remote/emoji';
import { toMilliseconds } from '@/constants/duration';

/** For so long the server isn't asked again for a name that it may not have. */
const PAUSE = toMilliseconds({ minutes: 10 });

const askedAt = new Map<string, number>();

/** Asks the server for one of its emoji, which is stored if there is one. */
export function requestEmoji(serverUrl: string, name: string) {
  const key = `${serverUrl} ${name}`;
  const now = Date.now();
  if (now - (askedAt.get(key) ?? 0) < PAUSE) return;
  askedAt.set(key, now);
  fetchCustomEmojiInBatch(serverUrl, name);
}
