/** Deletes old messages from the device: by the server's retention policies or, without any, after two weeks. */

import { type ActionResult, attempt, attemptLocally, type FetchOptions } from '@/actions/attempt';
import { deletePosts } from '@/actions/local/post';
import { inPostTurn } from '@/actions/local/post_turn';
import type { GroupLabel } from '@/client/rest/metrics';
import { Preferences } from '@/constants';
import { LEFT_CHANNEL_ID_START, SYSTEM_IDENTIFIERS, VL_TABLES } from '@/constants/database';
import { isToday } from '@/constants/duration';
import type { Database } from '@/database/objects/database';
import { queryAllChannelsForTeam } from '@/database/queries/channel';
import { getIsDataRetentionEnabled } from '@/database/queries/config';
import { getPostById } from '@/database/queries/post';
import {
  getCurrentChannelId,
  getCurrentUserId,
  getGlobalDataRetentionPolicy,
  getGranularDataRetentionPolicies,
  getLastGlobalDataRetentionRun,
} from '@/database/queries/system';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { serverNow } from '@/state/server_clock';
import type { ApiChannelRetentionPolicy, ApiDataRetentionPolicy, ApiTeamRetentionPolicy } from '@/types/system';
import { slicesOf } from '@/utils/async/slices';
import { logError } from '@/utils/log';
import { recordsIn } from '@/utils/values';

const { DRAFT, MY_CHANNEL, POST, POSTS_IN_CHANNEL, POSTS_IN_THREAD, PREFERENCE, SYSTEM, THREAD } = VL_TABLES.SERVER;

const DAYS_WITHOUT_POLICY = 14;
const POLICIES_PER_PAGE = 60;
const POSTS_AT_ONCE = 1000;

interface Policies {
  globalPolicy: ApiDataRetentionPolicy;
  teamPolicies: ApiTeamRetentionPolicy[];
  channelPolicies: ApiChannelRetentionPolicy[];
}

/** Fetches all retention policies. Stores none if a request fails, since a missing policy could delete too much. */
export const fetchDataRetentionPolicy = (serverUrl: string, { fetchOnly = false, groupLabel }: FetchOptions = {}) =>
  attemptLocally('error on fetchDataRetentionPolicy', serverUrl, async () => {
    const global = await fetchGlobalDataRetentionPolicy(serverUrl, groupLabel);
    if (global.error) return { error: global.error };
    const team = await fetchAllGranularDataRetentionPolicies(serverUrl, { groupLabel });
    if (team.error) return { error: team.error };
    const channel = await fetchAllGranularDataRetentionPolicies(serverUrl, { ofChannels: true, groupLabel });
    if (channel.error) return { error: channel.error };
    const policies = { globalPolicy: global.data, teamPolicies: team.data, channelPolicies: channel.data };
    if (!fetchOnly) await storeDataRetentionPolicies(serverUrl, policies);
    return policies;
  });

export const fetchGlobalDataRetentionPolicy = (serverUrl: string, groupLabel?: GroupLabel) =>
  attempt('error on fetchGlobalDataRetentionPolicy', serverUrl, async ({ client }) => ({
    data: await client.getGlobalDataRetentionPolicy(groupLabel),
  }));

/**
 * Fetches all policies of the user's teams or, with `ofChannels`, of their channels. If any page fails, gives the error
 * and no policies.
 */
export function fetchAllGranularDataRetentionPolicies(
  serverUrl: string,
  options: { ofChannels: true; groupLabel?: GroupLabel },
): Promise<ActionResult<{ data: ApiChannelRetentionPolicy[] }>>;
export function fetchAllGranularDataRetentionPolicies(
  serverUrl: string,
  options?: { ofChannels?: false; groupLabel?: GroupLabel },
): Promise<ActionResult<{ data: ApiTeamRetentionPolicy[] }>>;
export function fetchAllGranularDataRetentionPolicies(
  serverUrl: string,
  { ofChannels = false, groupLabel }: { ofChannels?: boolean; groupLabel?: GroupLabel } = {},
): Promise<object> {
  return attempt('error on fetchAllGranularDataRetentionPolicies', serverUrl, async ({ client, database }) => {
    const userId = await getCurrentUserId(database);
    const ask = ofChannels ? client.getChannelDataRetentionPolicies : client.getTeamDataRetentionPolicies;
    const data: object[] = [];
    for (let page = 0; ; page++) {
      const { policies, total_count = 0 } = await ask(userId, { page, perPage: POLICIES_PER_PAGE, groupLabel });
      const found = recordsIn<object>(policies);
      data.push(...found);
      if (!found.length || data.length >= total_count) return { data };
    }
  });
}

export const storeDataRetentionPolicies = (
  serverUrl: string,
  { globalPolicy, teamPolicies: team, channelPolicies: channel }: Policies,
) =>
  attemptLocally('error on storeDataRetentionPolicies', serverUrl, async ({ operator }) => {
    const systems = [
      { id: SYSTEM_IDENTIFIERS.DATA_RETENTION_POLICIES, value: JSON.stringify(globalPolicy) },
      { id: SYSTEM_IDENTIFIERS.GRANULAR_DATA_RETENTION_POLICIES, value: JSON.stringify({ team, channel }) },
    ];
    await operator.handleSystem({ systems, prepareRecordsOnly: false });
    return {};
  });

/** Deletes old messages, once a day. Messages that were never sent stay. */
export const dataRetentionCleanup = (serverUrl: string) =>
  attemptLocally('error on dataRetentionCleanup', serverUrl, async ({ database }) => {
    const lastRun = await getLastGlobalDataRetentionRun(database);
    if (lastRun && isToday(new Date(lastRun))) return {};
    const hasPolicy = await getIsDataRetentionEnabled(database);
    const rules = hasPolicy ? await readRules(serverUrl, database) : [await ruleWithoutPolicy(serverUrl, database)];
    await inPostTurn(serverUrl, () => raiseStretches(database, rules));
    const found = await Promise.all(rules.map((rule) => findPosts(database, rule, { keepListed: !hasPolicy })));
    const postIds = found.flat();
    const { error } = await dataRetentionCleanPosts(serverUrl, postIds);
    if (error) throw error;
    await forgetLeftChannels(database);
    const noted = await updateLastDataRetentionRun(serverUrl);
    if (noted.error) throw noted.error;
    if (postIds.length) compactWhenIdle(database);
    return {};
  });

/** Deletes posts, a slice at a time. Stops at the first slice that fails. */
export async function dataRetentionCleanPosts(
  serverUrl: string,
  postIds: readonly string[],
): Promise<{ error?: unknown }> {
  for (const slice of slicesOf(postIds, POSTS_AT_ONCE)) {
    const { error } = await deletePosts(serverUrl, slice);
    if (error) return { error };
  }
  return {};
}

/** Notes when old messages were last deleted; without a time, that it was now. */
export const updateLastDataRetentionRun = (serverUrl: string, time?: number) =>
  attemptLocally('Failed updateLastDataRetentionRun', serverUrl, async ({ operator }) => {
    const systems = [{ id: SYSTEM_IDENTIFIERS.LAST_DATA_RETENTION_RUN, value: time || Date.now() }];
    return { models: await operator.handleSystem({ systems, prepareRecordsOnly: false }) };
  });

/** Posts from before `cutoff` are deleted: in the channels `channelIds`, or in all channels but `otherIds`. */
interface Rule {
  cutoff: number;
  channelIds?: string[];
  otherIds?: string[];
}

/**
 * The rule for a server without policies. It only saves space, so it spares the channels that the user may be reading.
 */
async function ruleWithoutPolicy(serverUrl: string, database: Database): Promise<Rule> {
  const thread = await getPostById(database, EphemeralStoreSingleton.getCurrentThreadId());
  const otherIds = [await getCurrentChannelId(database), thread?.channelId ?? ''];
  return { cutoff: getDataRetentionPolicyCutoff(serverUrl, DAYS_WITHOUT_POLICY), otherIds };
}

/** A channel's own policy overrides that of its team, which overrides the global one. */
async function readRules(serverUrl: string, database: Database): Promise<Rule[]> {
  const globalPolicy = await getGlobalDataRetentionPolicy(database);
  const { team = [], channel = [] } = (await getGranularDataRetentionPolicies(database)) ?? {};
  const days = new Map<string, number>();
  for (const { team_id, post_duration } of team) {
    for (const id of await queryAllChannelsForTeam(database, team_id).fetchIds()) days.set(id, post_duration);
  }
  for (const { channel_id, post_duration } of channel) days.set(channel_id, post_duration);

  const channelsByDays = new Map<number, string[]>();
  for (const [id, duration] of days) channelsByDays.set(duration, [...(channelsByDays.get(duration) ?? []), id]);
  const rules: Rule[] = [...channelsByDays].flatMap(([duration, channelIds]) =>
    isLimit(duration) ? { cutoff: getDataRetentionPolicyCutoff(serverUrl, duration), channelIds } : [],
  );
  const { message_deletion_enabled, message_retention_cutoff: cutoff } = globalPolicy ?? {};
  if (message_deletion_enabled && isLimit(cutoff)) rules.push({ cutoff, otherIds: [...days.keys()] });
  return rules;
}

/** Any other value means that messages are kept forever. */
const isLimit = (value: unknown): value is number => typeof value === 'number' && value > 0;

/** Local midnight, that many days ago. */
export function getDataRetentionPolicyCutoff(serverUrl: string, daysAgo: number): number {
  const day = new Date(serverNow(serverUrl));
  day.setHours(0, 0, 0, 0);
  return day.setDate(day.getDate() - daysAgo);
}

/** An SQL condition for the rule's channels. `argsOf` gives the arguments: `?1` is the time, `?2` the ids. */
const within = (column: string, { channelIds, otherIds }: Rule) => {
  if (channelIds) return `${column} in (select value from json_each(?2))`;
  return otherIds ? `${column} not in (select value from json_each(?2))` : 'true';
};

const argsOf = ({ cutoff, channelIds, otherIds }: Rule) => {
  const ids = channelIds ?? otherIds;
  return ids ? [cutoff, JSON.stringify(ids)] : [cutoff];
};

/**
 * The ids of the posts to delete. `keepListed` spares what the user has on screen or may look for in a list while
 * offline: saved posts, and the first posts of threads that the user follows, or that have a recent reply, an unsent
 * reply or a draft.
 */
async function findPosts(database: Database, rule: Rule, { keepListed }: { keepListed: boolean }): Promise<string[]> {
  const isListed = `(
    id in (select name from ${PREFERENCE} where category = '${Preferences.CATEGORIES.SAVED_POST}' and value = 'true')
    or exists (select 1 from ${DRAFT} draft where draft.root_id = post.id)
    or exists (select 1 from ${THREAD} thread where thread.id = post.id and (is_following or last_reply_at >= ?1))
    or exists (
      select 1 from ${POST} reply
      where reply.root_id = post.id and (reply.create_at >= ?1 or reply.id = reply.pending_post_id)
    )
  )`;
  const sql = `
    select id from ${POST} post
    where id <> pending_post_id and create_at < ?1 and ${within('channel_id', rule)}
    ${keepListed ? `and not ${isListed}` : ''}`;
  const found = await database.select<{ id: string }>(sql, argsOf(rule));
  const shown = new Set(keepListed ? EphemeralStoreSingleton.getShownPostIds() : []);
  return found.flatMap(({ id }) => (shown.has(id) ? [] : id));
}

/**
 * Lets the stretches (spans of time from which all posts are stored) begin at the cutoff, so that older posts can be
 * loaded again. A channel without a stretch left is fetched as if for the first time.
 */
async function raiseStretches(database: Database, rules: Rule[]): Promise<void> {
  const statements = rules.flatMap((rule) => {
    const inChannel = within('channel_id', rule);
    const places = [
      [POSTS_IN_CHANNEL, inChannel],
      [POSTS_IN_THREAD, `root_id in (select id from ${POST} where ${inChannel})`],
    ];
    return places.flatMap(([table, place]) => [
      { sql: `delete from ${table} where latest < ?1 and ${place}`, args: argsOf(rule) },
      { sql: `update ${table} set earliest = ?1 where earliest < ?1 and ${place}`, args: argsOf(rule) },
    ]);
  });
  const withoutPosts = `id not in (select channel_id from ${POSTS_IN_CHANNEL})`;
  const forget = { sql: `update ${MY_CHANNEL} set last_fetched_at = 0 where ${withoutPosts}` };
  const tables = [POSTS_IN_CHANNEL, POSTS_IN_THREAD, MY_CHANNEL];
  await database.write(() => database.execute([...statements, forget], tables), 'dataRetentionCleanup');
}

/** Drops the names of left channels that no draft needs. */
async function forgetLeftChannels(database: Database): Promise<void> {
  const sql = `delete from ${SYSTEM}
    where id like ?1 || '%' and id not in (select ?1 || channel_id from ${DRAFT})`;
  await database.write(
    () => database.execute([{ sql, args: [LEFT_CHANNEL_ID_START] }], [SYSTEM]),
    'forgetLeftChannels',
  );
}

/** Returns the freed space to the device. Waits until the app is idle, since it blocks the database. */
function compactWhenIdle(database: Database): void {
  const compact = () => void database.vacuum().catch((error) => logError('error on compacting the database', error));
  if ('requestIdleCallback' in globalThis) requestIdleCallback(compact);
  else setTimeout(compact);
}
