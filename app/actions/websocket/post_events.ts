/**
 * Handles events about posts that have waited together for their channel's turn: the new posts first, then the changes
 * to posts. Both are stored together with those of other channels, so that a slow device keeps up.
 */

import { attemptLocally } from '@/actions/attempt';
import { inSharedPostTurn } from '@/actions/local/post_turn';
import { WebsocketEvents as E } from '@/constants/websocket_events';
import { DatabaseManagerSingleton, type ServerDatabase } from '@/database/manager/database_manager';
import type { WebsocketEventMessage } from '@/types/websocket';
import { slicesOf } from '@/utils/async/slices';
import { storeAll } from './handle';
import { handleNewPostEvents } from './new_post';
import { storeDeletions, storeEdits } from './post';
import { storeReactions } from './reaction';
import { storeFollowedThreads } from './thread';

type Store = (serverUrl: string, server: ServerDatabase, messages: WebsocketEventMessage[]) => Promise<unknown>;

/** How many events are stored at once, so that the page isn't blocked for long. */
const MOST_AT_ONCE = 200;

/**
 * The kinds of changes in the order in which they are stored, whatever the order in which the events came. An event
 * about a thread contains its first post, and an edited post its reactions, as they were at that time: so single
 * reactions are stored after these, and deletions last.
 */
const CHANGES: { events: string[]; store: Store }[] = [
  { events: [E.THREAD_UPDATED], store: storeFollowedThreads },
  { events: [E.POST_EDITED], store: storeEdits },
  { events: [E.REACTION_ADDED, E.REACTION_REMOVED], store: storeReactions },
  { events: [E.POST_DELETED], store: storeDeletions },
];

export const handlePostEvents = (serverUrl: string, messages: WebsocketEventMessage[]) =>
  attemptLocally('Failed handlePostEvents', serverUrl, async () => {
    const changes = messages.filter(({ event }) => CHANGES.some(({ events }) => events.includes(event)));
    const news = messages.filter((message) => !changes.includes(message));
    const { error } = news.length ? await handleNewPostEvents(serverUrl, news) : {};
    if (changes.length) await storeChanges(serverUrl, changes);
    return { error };
  });

const storeChanges = inSharedPostTurn(async (serverUrl, messages: WebsocketEventMessage[]) => {
  const server = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
  for (const { events, store } of CHANGES) {
    const ofKind = messages.filter(({ event }) => events.includes(event));
    for (const slice of slicesOf(ofKind, MOST_AT_ONCE))
      await storeAll(events.join(), slice, (part) => store(serverUrl, server, part));
  }
});
