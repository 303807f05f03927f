/**
 * A wish is a choice of the user that the server hasn't confirmed yet. It shows at once, survives a reload and a lost
 * connection, and ends when the server has accepted or refused it.
 *
 * It holds absolute values ("saved: yes", never "toggle"), so that it can be sent twice without harm. `kinds.ts` lists
 * how to read, show and send each kind of wish.
 *
 * If another device has changed the same thing while this one was offline, the choice that reaches the server last
 * wins. The server doesn't say when a value was chosen, so a wish isn't dropped for the server's value: the wish may be
 * the later choice.
 */

import { isRecent } from '@platform/device/clock';
import { attempt, attemptLocally } from '@/actions/attempt';
import { inPostTurn } from '@/actions/local/post_turn';
import { isRefusedSession } from '@/actions/remote/logout';
import { isRefusal, orResync } from '@/actions/resync';
import type { Client } from '@/client/rest/client';
import { VL_TABLES, WISH_ID_START } from '@/constants/database';
import { toMilliseconds } from '@/constants/duration';
import type { ServerDatabase } from '@/database/manager/database_manager';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { SystemModel } from '@/database/models/system';
import { like, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { getCurrentUser } from '@/database/queries/user';
import { getIntlShape } from '@/i18n/messages';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { CHANGE_FAILED, explainFailure } from '@/utils/alerts';
import { inNextTurn, inTurn } from '@/utils/async/in_turn';
import {
  type CatalogueText,
  isErrorWithStatusCode,
  isErrorWithUrl,
  isNetworkFailure,
  wasIntercepted,
} from '@/utils/server/client_error';
import type { WishFields } from './kind';
import { isWishKind, KINDS, type WishKindName } from './kinds';
import { afterPause, forgetPause, isPauseDemanded } from './pause';
import { alertRefusal } from './refusal_alert';

interface Wish {
  /** The values that the user wants. */
  value: WishFields;
  /** The server's last known values of these fields. */
  before: WishFields;
  /** How often answers or events have overwritten the wanted values in the store. */
  objections?: number;
  about?: CatalogueText;
  failure?: CatalogueText;
  onRefused?: () => Promise<void>; // isn't stored
}

interface Choice {
  kind: WishKindName;
  /** What the choice is about, as `KINDS` says. */
  subject?: string;
  value: WishFields;
  /** The alert's title if the server refuses the choice, such as the name of a screen with settings. */
  about?: CatalogueText;
  /** What that alert says if the server gives no reason, where there is a better text than `CHANGE_FAILED`. */
  failure?: CatalogueText;
  /** Gives back what the person typed to make this choice. It is forgotten when the app ends. */
  onRefused?: () => Promise<void>;
  /** What to wait for before the choice is sent. After that, `stillHolds` is asked first. A sync doesn't wait for it. */
  after?: Promise<void>;
}

/**
 * A server error may be caused by the choice itself. So it counts as a refusal after so many `tries`, if the first one
 * was at least `time` milliseconds ago.
 */
const REFUSED_AFTER = { tries: 5, time: toMilliseconds({ minutes: 1 }) };
/** How many wishes `sendWishes` sends at a time. Hundreds may have gathered while there was no connection. */
const MOST_AT_ONCE = 3;

/** How long a sync waits for `sendWishes`, in milliseconds. */
const HEAD_START_MS = 3000;

/** The open wishes by the id of their row. They are read once for each database. */
const open = new WeakMap<Database, Map<string, Wish>>();

/** The wishes that the server has answered with a server error: how often, and when first. */
const failed = new WeakMap<Wish, { tries: number; since: number }>();

/** When the wishes that couldn't end were last tried. `sendWishes` begins with all others. */
const triedAt = new WeakMap<Wish, number>();

/**
 * Stores and shows a choice, then sends it to the server in the background. `error` is only set if it can't be stored.
 * If the server refuses the choice later, an alert tells the user.
 */
export const wish = (serverUrl: string, { kind, subject = '', value, about, failure, onRefused, after }: Choice) =>
  attemptLocally('error on wish', serverUrl, async (server) => {
    const id = `${WISH_ID_START}${kind} ${subject}`;
    const models = await inTurnOf(serverUrl, [id], async () => {
      const wishes = await readWishes(server.database);
      const earlier = wishes.get(id);
      const stored = await KINDS[kind].read(server, subject, Object.keys(value));
      const next = {
        ...earlier,
        value: { ...earlier?.value, ...value },
        before: { ...stored, ...earlier?.before },
        about,
        failure,
        onRefused,
      };
      const shown = await KINDS[kind].show(server, subject, value);
      await server.operator.batchRecords([...shown, ...(await prepareWish(server, id, next))], 'wish');
      wishes.set(id, next);
      return shown;
    });
    return { models, sent: after ? after.then(() => fulfil(serverUrl, id, { isLate: true })) : fulfil(serverUrl, id) };
  });

/** Whether the server still has to confirm a choice of this kind about the subject. */
export const isWishOpen = async (database: Database, kind: WishKindName, subject: string): Promise<boolean> =>
  (await readWishes(database)).has(`${WISH_ID_START}${kind} ${subject}`);

/**
 * Sends the open wishes, unless the server has asked for a pause. Runs before each sync, so that the sync's answers
 * include them. With `afterLoad`, sends those that wait for the sync's load (`waitsForLoad`) instead. Waits for a slow
 * server only for `HEAD_START_MS`.
 */
export async function sendWishes(
  serverUrl: string,
  { afterLoad = false }: { afterLoad?: boolean } = {},
): Promise<void> {
  const server = DatabaseManagerSingleton.serverDatabases[serverUrl];
  if (!server || isPauseDemanded(server.database)) return;
  const wishes = await inWishTurn(serverUrl, () => readWishes(server.database)); // in turn, to include a wish that is being stored
  const ids = [...wishes]
    .filter(([id]) => Boolean(KINDS[partsOf(id).kind].waitsForLoad) === afterLoad)
    .sort(([, one], [, other]) => (triedAt.get(one) ?? 0) - (triedAt.get(other) ?? 0))
    .map(([id]) => id);
  if (!ids.length) return;
  const sendOn = async () => {
    for (let id = ids.shift(); id; id = ids.shift()) {
      const hasEnded = await fulfil(serverUrl, id, { isLate: afterLoad });
      if (!hasEnded) return; // the others might fare no better now, and are the first next time
    }
  };
  await Promise.race([
    Promise.all(Array.from({ length: MOST_AT_ONCE }, sendOn)),
    new Promise((resolve) => setTimeout(resolve, HEAD_START_MS)),
  ]);
}

/** Shows the open wishes again after answers or events have overwritten them with older values of the server. */
export async function keepWishes(serverUrl: string): Promise<void> {
  const server = DatabaseManagerSingleton.serverDatabases[serverUrl];
  if (!server) return;
  const wishes = open.get(server.database);
  if (!wishes?.size) return;
  await inTurnOf(serverUrl, wishes.keys(), async () => {
    const models: Model[] = [];
    for (const [id, wanted] of wishes) {
      const { value, before } = wanted;
      const { kind, subject } = partsOf(id);
      const stored = await KINDS[kind].read(server, subject, Object.keys(value));
      const changed = changesIn(stored, value);
      if (!Object.keys(changed).length) continue;
      const shown = await KINDS[kind].show(
        server,
        subject,
        pick(value, (field) => field in changed),
      );
      const next = { ...wanted, before: { ...before, ...changed }, objections: (wanted.objections ?? 0) + 1 };
      wishes.set(id, next);
      models.push(...shown, ...(await prepareWish(server, id, next)));
    }
    await server.operator.batchRecords(models, 'keepWishes');
  });
}

/**
 * Sends a wish. Runs once at a time for each wish, so that an earlier choice can't overwrite a later one on the server.
 * Resolves to whether the wish has ended. If not, it is sent again later, and its turn is free until then. If it
 * `isLate`, it is sent only if it still holds.
 */
const fulfil = (serverUrl: string, id: string, { isLate = false } = {}): Promise<boolean> =>
  inNextTurn('send wish', `${serverUrl} ${id}`, async () => {
    const server = DatabaseManagerSingleton.serverDatabases[serverUrl];
    const wanted = server && open.get(server.database)?.get(id);
    if (!wanted) return true;
    const { kind, subject } = partsOf(id);
    const { error } = await attempt('error on fulfilling a wish', serverUrl, async ({ client }) => {
      const recipient = { ...server, client, serverUrl };
      const holds = !isLate || ((await KINDS[kind].stillHolds?.(recipient, subject, wanted.value)) ?? true);
      if (!holds) return {};
      await KINDS[kind].send(recipient, subject, wanted.value).catch(async (error) => {
        if (wasIntercepted(error)) await client.getMe(); // a gateway that intercepts this too has only ended its login
        throw error;
      });
      return {};
    });
    const isAnswered = !error || isFinal(error, wanted) || mayBeDone(error);
    const { error: obstacle } = isAnswered ? await end(serverUrl, id, { sent: wanted, error }) : { error };
    if (!obstacle) return true;
    triedAt.set(wanted, Date.now());
    sendLater(serverUrl, server.database, obstacle);
    return false;
  });

/** Whether the server would give the same answer again. */
function isFinal(error: unknown, wanted: Wish): boolean {
  if (isRefusedSession(error) || isLineLost(error)) return false;
  if (isRefusal(error) || !isErrorWithUrl(error)) return true;
  if (isErrorWithStatusCode(error) && PASSING.includes(error.status_code)) return false;
  const { tries, since } = failed.get(wanted) ?? { tries: 0, since: Date.now() };
  failed.set(wanted, { tries: tries + 1, since });
  return tries + 1 >= REFUSED_AFTER.tries && !isRecent(since, REFUSED_AFTER.time);
}

const isLineLost = (error: unknown) => isNetworkFailure(error) && !wasIntercepted(error);

/** These answers say nothing about what was asked: too many requests, or a server that is down, busy or slow. */
const PASSING = [408, 429, 502, 503, 504];

/** Whether a gateway has passed the request on, but was too impatient for the answer. */
const mayBeDone = (error: unknown) => isErrorWithStatusCode(error) && error.status_code === 504;

function sendLater(serverUrl: string, database: Database, error: Error) {
  if (isRefusedSession(error)) return; // it is sent after the next login
  if (isLineLost(error)) return WebsocketManagerSingleton.resync(serverUrl); // the sync sends it again
  afterPause(database, error, () => void sendAgain(serverUrl, database));
}

async function sendAgain(serverUrl: string, database: Database) {
  if (DatabaseManagerSingleton.serverDatabases[serverUrl]?.database !== database) return; // the session is over
  await attemptLocally('error on sending wishes again', serverUrl, async () => {
    await sendWishes(serverUrl);
    await WebsocketManagerSingleton.whenCurrent(serverUrl);
    await sendWishes(serverUrl, { afterLoad: true });
    return {};
  });
}

/**
 * Ends a wish that was sent. Fields that the user has changed since stay open. After a refusal, the other fields get
 * the server's values again. The server is asked for these, since a part of the wish may have got through. Gives an
 * `error` if the wish can't end yet. A test that mocks the refusal must mock the server's values too, or no alert comes.
 */
const end = (
  serverUrl: string,
  id: string,
  { sent, error, isContested = false }: { sent: Wish; error?: Error; isContested?: boolean },
): Promise<{ error?: Error }> =>
  attempt('error on ending a wish', serverUrl, async (server) => {
    const { kind, subject } = partsOf(id);
    const isAsked = isContested || error;
    const answer = isAsked ? await askServer(server, id, sent) : {};
    const isDone = !error || isSame(answer, sent.value);
    if (!isDone && mayBeDone(error)) throw error;

    const isNowContested = await inTurnOf(serverUrl, [id], async () => {
      const wishes = await readWishes(server.database);
      const latest = wishes.get(id) ?? sent;
      const stored = await KINDS[kind].read(server, subject, Object.keys(latest.value));
      // Another device has changed these fields meanwhile, perhaps just now. Ask the server which change came last.
      const isChanged =
        latest.objections !== sent.objections || Object.keys(changesIn(stored, latest.value)).length > 0;
      if (!isAsked && isChanged) return true;

      // A page of posts that is on its way may be older than this change.
      const [postId = ''] = isDone && KINDS[kind].changesPosts ? subject.split(' ') : [];
      if (postId) EphemeralStoreSingleton.addPostChange(serverUrl, postId);
      const isOpen = (field: string) => latest.value[field] !== sent.value[field];
      const known = { ...latest.before, ...(isDone && sent.value), ...answer };
      const value = pick(latest.value, isOpen);
      const next = Object.keys(value).length ? { ...latest, value, before: pick(known, isOpen) } : undefined;
      const answered = pick(known, (field) => !isOpen(field));
      const shown = isAsked ? await KINDS[kind].show(server, subject, answered) : []; // else it is stored already
      await server.operator.batchRecords([...shown, ...(await prepareWish(server, id, next))], 'end of a wish');
      if (next) wishes.set(id, next);
      else wishes.delete(id);
      if (!wishes.size) forgetPause(server.database);
      return false;
    });
    if (isNowContested) return end(serverUrl, id, { sent, isContested: true });
    if (isDone) return {};
    if (!KINDS[kind].title) void orResync(serverUrl, { error });
    else {
      await sent.onRefused?.();
      if (answer) await tellOfRefusal(server, id, { sent, error });
    }
    return {};
  });

/** Gives the server's values of the wish's fields, or undefined if what they are about is gone. */
async function askServer(server: ServerDatabase & { client: Client }, id: string, wanted: Wish) {
  const { kind, subject } = partsOf(id);
  try {
    return await KINDS[kind].ask(server, subject, Object.keys(wanted.value));
  } catch (error) {
    if (!isFinal(error, wanted)) throw error;
    return isRefusal(error) ? undefined : {};
  }
}

const isSame = (answer: WishFields | undefined, value: WishFields) =>
  Object.entries(value).every(([field, wanted]) => answer?.[field] === wanted);

async function tellOfRefusal({ database }: ServerDatabase, id: string, { sent, error }: { sent: Wish; error: Error }) {
  const { kind, subject } = partsOf(id);
  const { nameSubject, title } = KINDS[kind];
  const { about = title?.(subject), failure = CHANGE_FAILED }: Pick<Wish, 'about' | 'failure'> = sent;
  const intl = getIntlShape((await getCurrentUser(database))?.locale);
  alertRefusal({
    title: about ? intl.formatMessage(about, about.values) : '',
    name: await nameSubject?.(database, subject),
    reason: explainFailure(intl, error, intl.formatMessage(failure, failure.values)),
  });
}

const inWishTurn = <T>(serverUrl: string, work: () => Promise<T>) => inTurn('wishes', serverUrl, work);

/** Takes a post turn as well if one of the wishes needs it. */
const inTurnOf = <T>(serverUrl: string, ids: Iterable<string>, work: () => Promise<T>) =>
  inWishTurn(serverUrl, () =>
    [...ids].some((id) => KINDS[partsOf(id).kind].changesPosts) ? inPostTurn(serverUrl, work) : work(),
  );

const systemRows = (database: Database) => database.get<SystemModel>(VL_TABLES.SERVER.SYSTEM);

async function readWishes(database: Database): Promise<Map<string, Wish>> {
  const known = open.get(database);
  if (known) return known;
  const rows = await systemRows(database)
    .query(where('id', like(`${WISH_ID_START}%`)))
    .fetch();
  const stored = rows.flatMap(({ id, value }): [string, Wish][] =>
    isWishKind(partsOf(id).kind) ? [[id, value as Wish]] : [],
  );
  const wishes = open.get(database) ?? new Map(stored); // another call may have read them meanwhile
  open.set(database, wishes);
  return wishes;
}

/** Prepares the row that stores the wish, or its deletion when `wanted` is missing. */
async function prepareWish({ database, operator }: ServerDatabase, id: string, wanted?: Wish): Promise<Model[]> {
  if (wanted) return operator.handleSystem({ systems: [{ id, value: wanted }], prepareRecordsOnly: true });
  const rows = await systemRows(database).query(where('id', id)).fetch();
  return rows.map((row) => row.prepareDestroyPermanently());
}

function partsOf(id: string) {
  const [kind = '', ...subject] = id.slice(WISH_ID_START.length).split(' ');
  return { kind: kind as WishKindName, subject: subject.join(' ') };
}

/** The stored values that differ from the wanted ones. */
const changesIn = (stored: WishFields, value: WishFields) => pick(stored, (field) => stored[field] !== value[field]);

const pick = (fields: WishFields, isWanted: (field: string) => boolean): WishFields =>
  Object.fromEntries(Object.entries(fields).filter(([field]) => isWanted(field)));
