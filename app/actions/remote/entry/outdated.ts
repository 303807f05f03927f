/**
 * Handles what has changed during a sync: rows that events have written since the request are newer than its answer.
 */

import type { ChangedRows } from '@/actions/changed_rows';
import { inPostTurn } from '@/actions/local/post_turn';
import { about, type HasHeard } from '@/actions/order';
import { refreshCategories } from '@/actions/remote/category';
import { refreshOrRemoveChannel } from '@/actions/remote/channel_membership';
import type { GroupLabel } from '@/client/rest/metrics';
import { VL_TABLES } from '@/constants/database';
import type { Model } from '@/database/objects/model';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getCurrentChannelId } from '@/database/queries/system';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import type { ApiCategory } from '@/types/category';
import { makeCategoryChannelId } from '@/utils/channel/category';
import type { Entry } from './entry';
import { prepareEntryModelsForDeletion } from './entry_models';

const { CATEGORY, CATEGORY_CHANNEL, CHANNEL, MY_CHANNEL, MY_TEAM, ROLE, SYSTEM, USER } = VL_TABLES.SERVER;

/** Changes in these tables don't conflict with the answer about the user's teams and channels. */
const UNRELATED: string[] = [ROLE, SYSTEM, USER];

export interface Current {
  models: Model[];
  /** Channels that were written meanwhile. Their counts must be fetched again. */
  changedChannelIds: ReadonlySet<string>;
  /** Teams whose categories were written meanwhile. These must be fetched again. */
  changedTeamIds: ReadonlySet<string>;
}

/** Drops the prepared records whose rows were written meanwhile. Write the others immediately. */
export async function dropOutdatedRecords({ models, chData }: Entry, changed: ChangedRows): Promise<Current> {
  await changed.catchUp();
  return {
    models: models.filter((model) => isCurrent(model, changed)),
    changedChannelIds: changed.idsOf(MY_CHANNEL),
    changedTeamIds: findChangedTeams(changed, chData.categories),
  };
}

function isCurrent(model: Model, changed: ChangedRows): boolean {
  if (UNRELATED.includes(model.table) || !changed.touches(model)) return true;
  // If an event has written the change already, this takes back what the next event has prepared. `askAgain` fetches it.
  if (!model.isNew) model.cancelPrepareUpdate();
  return false;
}

/** The ids of teams whose categories, or places in these, were written meanwhile. */
function findChangedTeams(changed: ChangedRows, categories: ApiCategory[]): Set<string> {
  const categoryIds = changed.idsOf(CATEGORY);
  const places = changed.idsOf(CATEGORY_CHANNEL);
  const isChanged = ({ id, team_id, channel_ids }: ApiCategory) =>
    categoryIds.has(id) || channel_ids.some((channelId) => places.has(makeCategoryChannelId(team_id, channelId)));
  return new Set(categories.flatMap((category) => (isChanged(category) ? category.team_id : [])));
}

/**
 * Deletes the teams and channels that the server no longer lists, but for three kinds of channels:
 * - A channel that was written during the sync may be new, so the server is asked about it.
 * - The current channel may have just taken the place of a lost one. The server is asked about it too, since another one
 *   has to follow if it is lost as well.
 * - An archived channel may be unlisted though the user can still read it. If the server doesn't list the user's
 *   membership in it either, they may have left it, so the server is asked about it too.
 *
 * Each answer then refreshes or deletes its channel.
 */
export const removeUnlisted = (
  serverUrl: string,
  operator: ServerDataOperator,
  { entry: { teamData, chData, keptChannelIds }, changed }: { entry: Entry; changed: ChangedRows },
): Promise<void> =>
  inPostTurn(serverUrl, async () => {
    await changed.catchUp();
    const newerIds = new Set([...changed.idsOf(MY_CHANNEL), ...changed.idsOf(CHANNEL)]);
    const currentId = await getCurrentChannelId(operator.database);
    if (currentId) newerIds.add(currentId);
    const kept = {
      teamIds: changed.idsOf(MY_TEAM),
      channelIds: new Set([...keptChannelIds, ...newerIds]),
    };
    const models = await prepareEntryModelsForDeletion(operator, { teamData, chData }, kept);
    await operator.batchRecordsInSlices(models, 'removeUnlisted');
    for (const { id } of chData.channels) newerIds.delete(id);
    const doubtedIds = new Set(keptChannelIds);
    for (const { channel_id } of chData.memberships) doubtedIds.delete(channel_id);
    for (const id of new Set([...newerIds, ...doubtedIds])) void refreshOrRemoveChannel(serverUrl, id);
  });

interface AskAgainOptions {
  current: Current;
  hasHeard: HasHeard;
  groupLabel?: GroupLabel;
}

/**
 * Fetches again what events were about during the sync, since the sync may have replaced their news by an older state.
 * Channels are fetched one by one. If an event was about the configuration, preferences, teams or categories, which
 * seldom change, the whole sync runs again.
 */
export function askAgain(
  serverUrl: string,
  { chData }: Entry,
  { current: { changedChannelIds, changedTeamIds }, hasHeard, groupLabel }: AskAgainOptions,
): void {
  const heardIds = chData.channels.flatMap(({ id }) => (hasHeard(about.channel(id)) ? id : []));
  for (const id of new Set([...changedChannelIds, ...heardIds])) {
    void refreshOrRemoveChannel(serverUrl, id, groupLabel);
  }
  for (const id of changedTeamIds) void refreshCategories(serverUrl, id);
  const others = [about.config(), about.preferences(), about.team(), about.categories()];
  if (others.some(hasHeard)) WebsocketManagerSingleton.resync(serverUrl);
}
