/** The browser's part of `message-event`. */
import { handleWebSocketEvent } from '@/actions/websocket/events';
import { VL_TABLES } from '@/constants/database';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { Engine } from '@/database/engine/protocol';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import { queryPostsChunk } from '@/database/queries/post';
import type { WebsocketEventMessage } from '@/types/websocket';
import { signIn, start } from '../truth/device_page';
import { apiPost } from './api_post';
import { time } from './bare_database';

const MESSAGES = 200;
/** Time for what else follows from a message, in ms. */
const PAUSE = 20;

/** Times in ms, one for each message. */
interface Times {
  event: number[];
  /** The same statements once more, sent to the engine one after the other. */
  bare: number[];
  /** From the end of the write until a live list has given the message. */
  shown: number[];
}

/**
 * Each round handles one event with the timer on, waits for the list, deletes the post, then times
 * the engine calls that the event had made. Both medians thus come from the same posts under the
 * same conditions.
 */
export async function timeMessageEvents(url: string): Promise<Times> {
  const times: Times = { event: [], bare: [], shown: [] };
  const calls: (() => Promise<unknown>)[] = [];
  // Keeps each engine call as a function that can run it again with the same arguments, and still
  // passes the call on. The copies go straight to `engine`, so a replay isn't recorded in turn.
  const recorded = (engine: Engine): Engine => ({
    call(method, ...args) {
      calls.push(() => engine.call(method, ...args));
      return engine.call(method, ...args);
    },
  });
  await start(recorded);
  await signIn(url, 'bob');
  const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(url);
  const place = await findPlace(database);

  let shownAt = 0;
  let writtenAt = 0;
  // Each change to the post table overwrites the time, so the last one before the reading counts.
  database.changes.subscribe(({ tables }) => {
    if (tables.has(VL_TABLES.SERVER.POST)) writtenAt = performance.now();
  });
  queryPostsChunk(database, place.channel_id, { earliest: 0, latest: Number.MAX_SAFE_INTEGER })
    .observe()
    .subscribe(() => {
      shownAt = performance.now();
    });

  for (let number = 0; number < MESSAGES; number++) {
    await new Promise((resolve) => setTimeout(resolve, PAUSE));
    // `place` is spread after the made-up post, so that its channel and author win.
    const post = { ...apiPost(number), ...place, create_at: Date.now(), update_at: Date.now() };
    // Empties the array in place, as `recorded` holds on to this very array. What the app asked
    // during the pause is dropped.
    calls.length = 0;
    times.event.push(await time(() => handleWebSocketEvent(url, posted(post))));
    // Copied at once, since calls made in the pause below would join the list and be replayed too.
    const statements = [...calls];
    await new Promise((resolve) => setTimeout(resolve, PAUSE));
    times.shown.push(shownAt - writtenAt);

    // Without this, the replayed statements would meet a row that is already there and do other
    // work than the first time.
    await database.call('batch', [{ sql: 'delete from Post where id = ?', args: [[post.id]] }]);
    times.bare.push(
      await time(async () => {
        for (const run of statements) await run();
      }),
    );
  }
  return times;
}

/** Finds a channel, and somebody in it whom the device knows. */
async function findPlace(database: Database): Promise<{ channel_id: string; user_id: string }> {
  const [place] = await database.select<{ channel_id: string; user_id: string }>(
    `select c.id as channel_id, u.id as user_id from Channel c, User u where c.name = 'boats' and u.username = 'ann'`,
  );
  if (place) return place;
  await new Promise((resolve) => setTimeout(resolve, PAUSE));
  // Asks again until both the channel and the user are stored. There is no limit to the tries.
  return findPlace(database);
}

/**
 * The post travels as a JSON string within the event's data, so parsing it is part of the measured
 * time.
 */
const posted = (post: object): WebsocketEventMessage => ({
  event: WebsocketEvents.POSTED,
  data: { post: JSON.stringify(post), channel_type: 'O', set_online: true },
  broadcast: {},
  seq: 0,
});
