/** Fetches the custom emoji of a server, and their images ahead of time, so that they show at once. */

import { isRecent } from '@platform/device/clock';
import { relayPath } from '@platform/http/relay_address';
import { Image } from 'react-native';
import { attempt } from '@/actions/attempt';
import { prepareWithoutRecent } from '@/actions/local/reaction';
import { isNotFound } from '@/actions/lost_answer';
import type { Client } from '@/client/rest/client';
import type { PageOptions } from '@/client/rest/constants';
import { Emoji, General } from '@/constants';
import { toMilliseconds } from '@/constants/duration';
import { queryCustomEmojisByName } from '@/database/queries/emoji';
import type { ApiCustomEmoji } from '@/types/emoji';
import { gather } from '@/utils/async/gather';
import { logDebug } from '@/utils/log';
import { isServerError } from '@/utils/server/client_error';
import { toSearchTerm } from '@/utils/text/latinise';

export const fetchCustomEmojis = (
  serverUrl: string,
  { page = 0, perPage = General.PAGE_SIZE_DEFAULT, sort = Emoji.SORT_BY_NAME }: PageOptions & { sort?: string } = {},
) =>
  attempt('error on fetchCustomEmojis', serverUrl, async ({ client, operator }) => {
    const data = await client.getCustomEmojis({ page, perPage, sort });
    if (data.length) {
      prefetchCustomEmojiImages(client, data);
      await operator.handleCustomEmojis({ emojis: data, prepareRecordsOnly: false });
    }
    return { data };
  });

/** Resolves to all matching emoji. Stores those that are new. */
export const searchCustomEmojis = (serverUrl: string, term: string) =>
  attempt('error on searchCustomEmojis', serverUrl, async ({ client, database, operator }) => {
    const data = await client.searchCustomEmoji(toSearchTerm(term));
    const names = data.map(({ name }) => name);
    const stored = names.length ? await queryCustomEmojisByName(database, names).fetch() : [];
    const known = new Set(stored.map(({ name }) => name));
    const emojis = data.filter(({ name }) => !known.has(name));
    if (emojis.length) {
      prefetchCustomEmojiImages(client, emojis);
      await operator.handleCustomEmojis({ emojis, prepareRecordsOnly: false });
    }
    return { data };
  });

/** Each name costs a request, and one message can contain thousands. */
const MOST_NAMES = 200;

/** How long to wait before asking the server again for the same name. */
const PAUSE = toMilliseconds({ minutes: 10 });
const askedAt = new Map<string, number>();
const keyOf = (serverUrl: string, name: string) => `${serverUrl} ${name}`;

/**
 * Fetches emoji one by one. Forgets those that the server no longer has. Names beyond `MOST_NAMES`, and names whose
 * request failed, may be asked for again at once.
 */
const fetchEmojisByName = (serverUrl: string, names: string[]) =>
  attempt('error on fetchEmojisByName', serverUrl, async ({ client, database, operator }) => {
    const stored = await queryCustomEmojisByName(database, names).fetch();
    const missing = new Set<string>();
    const fetchOne = async (name: string) => {
      try {
        return await client.getCustomEmojiByName(name);
      } catch (error) {
        if (!isNotFound(error)) askedAt.delete(keyOf(serverUrl, name));
        else if (isServerError(error)) missing.add(name); // or a gateway in front of the server finds nothing
        return undefined;
      }
    };
    for (const name of names.slice(MOST_NAMES)) askedAt.delete(keyOf(serverUrl, name));
    const answers = await Promise.all(names.slice(0, MOST_NAMES).map(fetchOne));
    const emojis = answers.filter((emoji) => emoji !== undefined);
    if (emojis.length) {
      prefetchCustomEmojiImages(client, emojis);
      await operator.handleCustomEmojis({ emojis, prepareRecordsOnly: false });
    }
    const gone = stored.filter(({ name }) => missing.has(name)).map((emoji) => emoji.prepareDestroyPermanently());
    await operator.batchRecords([...gone, ...(await prepareWithoutRecent(operator, missing))], 'forgetEmojis');
    return {};
  });

const wanted = gather(200, fetchEmojisByName);

/**
 * Asks for an emoji that isn't stored, or whose picture can't be loaded: it may have been deleted, or made anew. Names
 * that are asked for at nearly the same time are fetched together.
 */
export function fetchCustomEmojiInBatch(serverUrl: string, name: string): void {
  const key = keyOf(serverUrl, name);
  if (isRecent(askedAt.get(key) ?? 0, PAUSE)) return;
  askedAt.set(key, Date.now());
  wanted.add(serverUrl, name);
}

export function prefetchCustomEmojiImages(client: Client, emojis: Pick<ApiCustomEmoji, 'id'>[]): void {
  logDebug(`Prefetching ${emojis.length} custom emoji images`);
  for (const { id } of emojis) Image.prefetch(relayPath(client.getCustomEmojiImageUrl(id))).catch(() => {});
}
