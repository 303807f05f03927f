/**
 * A wish is a choice of the user that the server hasn't confirmed yet. It shows at once, survives a reload and a lost
 * connection, and ends when the server has accepted or refused it.
 *
 * It holds absolute values ("saved: yes", never "toggle"), so that it can be sent twice without harm. `kinds.ts` lists
 * how to read, show and send each kind of wish.
 *
 * If another device has changed the same thing while this one was offline, the choice that reaches the server last wins.
 * The server doesn't say when a value was chosen: to drop the wish would undo it where it is in fact the later one.
 */

import { attempt, attemptLocally } from '@/actions/attempt';
import { inPostTurn } from '@/actions/local/post_turn';
import { isRefusedSession } from '@/actions/remote/logout';
import { isRefusal, orResync } from '@/actions/resync';
import { VL_TABLES, WISH_ID_START } from '@/constants/database';
import type { ServerDatabase } from '@/database/manager/database_manager';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { SystemModel } from '@/database/models/system';
import { like, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { getCurrentUser } from '@/database/queries/user';
import { getIntlShape } from '@/i18n/messages';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { alertErrorWithFallback, CHANGE_FAILED } from '@/utils/alerts';
import { inNextTurn, inTurn } from '@/utils/async/in_turn';
import { type CatalogueText, isErrorWithStatusCode, isNetworkFailure } from '@/utils/server/client_error';
import type { WishFields } from './kind';
import { isWishKind, KINDS, type WishKindName } from './kinds';

interface Wish {
  /** The values that the user wants. */
  value: WishFields;
  /** The server's last known values of these fields. */
  before: WishFields;
  /** How often the server has told of something else meanwhile. */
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
  /** Gives back what the choice was typed as. It is forgotten when the app ends. */
  onRefused?: () => Promise<void>;
  /** What to wait for before it is sent. `stillHolds` is asked then. */
  after?: Promise<void>;
}

/** How often a wish is sent when the server answers with a server error. After that, it counts as refused. */
const MOST_TRIES = 3;
/** The pause before the second try, in milliseconds. It doubles with each further one. */
const PAUSE_MS = 500;

/** How long a sync waits for `sendWishes`, in milliseconds. */
const HEAD_START_MS = 3000;

/** The open wishes by the id of their row. They are read once for each database. */
const open = new WeakMap<Database, Map<string, Wish>>();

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
    return { models, sent: after ? after.then(() => fulfilLate(serverUrl, id)) : fulfil(serverUrl, id) };
  });

/**
 * Sends all open wishes. Runs before each sync, so that the sync's answers include them. Waits for a slow server only
 * for `HEAD_START_MS`.
 */
export async function sendWishes(
  serverUrl: string,
  { afterLoad = false }: { afterLoad?: boolean } = {},
): Promise<void> {
  const server = DatabaseManagerSingleton.serverDatabases[serverUrl];
  if (!server) return;
  const wishes = await inWishTurn(serverUrl, () => readWishes(server.database)); // in turn, to include a wish that is being stored
  const ids = [...wishes.keys()].filter((id) => Boolean(KINDS[partsOf(id).kind].waitsForLoad) === afterLoad);
  if (!ids.length) return;
  await Promise.race([
    Promise.all(ids.map((id) => (afterLoad ? fulfilLate : fulfil)(serverUrl, id))),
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
      const changed = pick(stored, (field) => stored[field] !== value[field]);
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

async function fulfilLate(serverUrl: string, id: string) {
  const server = DatabaseManagerSingleton.serverDatabases[serverUrl];
  const wanted = server && open.get(server.database)?.get(id);
  if (!wanted) return;
  const { kind, subject } = partsOf(id);
  const holds = (await KINDS[kind].stillHolds?.(server, subject, wanted.value)) ?? true;
  await (holds ? fulfil(serverUrl, id) : end(serverUrl, id, { sent: wanted }));
}

/**
 * Sends a wish. Runs once at a time for each wish, so that an earlier choice can't overwrite a later one on the server.
 */
const fulfil = (serverUrl: string, id: string) =>
  inNextTurn('send wish', `${serverUrl} ${id}`, async () => {
    for (let tries = 1; ; tries++) {
      const server = DatabaseManagerSingleton.serverDatabases[serverUrl];
      const wanted = server && open.get(server.database)?.get(id);
      if (!wanted) return;
      const { kind, subject } = partsOf(id);
      const { error } = await attempt('error on fulfilling a wish', serverUrl, async ({ client }) => {
        await KINDS[kind].send({ ...server, client, serverUrl }, subject, wanted.value);
        return {};
      });
      if (!error) return end(serverUrl, id, { sent: wanted });
      if (isRefusedSession(error)) return;
      if (isNetworkFailure(error)) return WebsocketManagerSingleton.resync(serverUrl); // the sync sends it again
      const mayPass = isErrorWithStatusCode(error) && !isRefusal(error);
      if (!mayPass || tries === MOST_TRIES) return end(serverUrl, id, { sent: wanted, error });
      await new Promise((resolve) => setTimeout(resolve, PAUSE_MS * 2 ** (tries - 1)));
    }
  });

/**
 * Ends a wish that was sent. Fields that the user has changed since stay open. After a refusal, the others get the
 * server's values again.
 */
const end = (serverUrl: string, id: string, { sent, error }: { sent: Wish; error?: Error }) =>
  attempt('error on ending a wish', serverUrl, async (server) => {
    const { kind, subject } = partsOf(id);
    // Another device has changed these fields meanwhile. Ask the server which change came last.
    const isContested = open.get(server.database)?.get(id)?.objections !== sent.objections;
    const answer = isContested && !error ? await KINDS[kind].ask(server, subject, Object.keys(sent.value)) : {};

    await inTurnOf(serverUrl, [id], async () => {
      const wishes = await readWishes(server.database);
      const latest = wishes.get(id) ?? sent;
      const isOpen = (field: string) => latest.value[field] !== sent.value[field];
      const known = error ? latest.before : { ...latest.before, ...sent.value, ...answer };
      const value = pick(latest.value, isOpen);
      const next = Object.keys(value).length ? { ...latest, value, before: known } : undefined;
      const shown = await KINDS[kind].show(
        server,
        subject,
        pick(known, (field) => !isOpen(field)),
      );
      await server.operator.batchRecords([...shown, ...(await prepareWish(server, id, next))], 'end of a wish');
      if (next) wishes.set(id, next);
      else wishes.delete(id);
    });
    if (error && KINDS[kind].isRefusedQuietly) void orResync(serverUrl, { error });
    else if (error) {
      await sent.onRefused?.();
      await tellOfRefusal(server.database, sent, error);
    }
    return {};
  });

async function tellOfRefusal(database: Database, { about, failure = CHANGE_FAILED }: Wish, error: Error) {
  const intl = getIntlShape((await getCurrentUser(database))?.locale);
  const title = about && intl.formatMessage(about);
  alertErrorWithFallback(intl, error, { title, fallback: failure, values: failure.values });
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

const pick = (fields: WishFields, isWanted: (field: string) => boolean): WishFields =>
  Object.fromEntries(Object.entries(fields).filter(([field]) => isWanted(field)));
