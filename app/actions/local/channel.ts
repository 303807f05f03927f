/** Changes the stored channels and the user's view of them (`MyChannelModel`). The server isn't told. */

import { asError, attemptLocally } from '@/actions/attempt';
import { Events, General, Navigation, Screens } from '@/constants';
import { SYSTEM_IDENTIFIERS } from '@/constants/database';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { UserModel } from '@/database/models/user';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { toChannelInfo } from '@/database/operator/channel';
import {
  type PendingRecords,
  prepareDeleteChannel,
  prepareMyChannelsForTeam,
} from '@/database/operator/channel_preparation';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { prepareCommonSystemValues, setCurrentChannelId } from '@/database/operator/system_values';
import {
  addChannelToTeamHistory,
  addTeamToTeamHistory,
  removeChannelFromTeamHistory,
} from '@/database/operator/visited_places';
import { getChannelById, getMyChannel, queryUserChannelsByTypes } from '@/database/queries/channel';
import {
  type CommonSystemValues,
  getCommonSystemValues,
  getCurrentChannelId,
  getCurrentUserId,
} from '@/database/queries/system';
import { getTeamById } from '@/database/queries/team';
import { getCurrentUser, queryUsersById } from '@/database/queries/user';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import { dismissAllModalsAndPopToRoot, dismissAllModalsAndPopToScreen } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { serverNow } from '@/state/server_clock';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiUser } from '@/types/user';
import { inTurn } from '@/utils/async/in_turn';
import { extractChannelDisplayName } from '@/utils/channel/channel';
import { isTablet } from '@/utils/device';
import { DeviceEvents } from '@/utils/device_events';
import { logError, logInfo } from '@/utils/log';
import { channelNaming, getNamedUserIds } from './channel_names';
import { readChannelAhead } from './channel_reader';
import { inPostTurn } from './post_turn';

interface SwitchToChannelOptions {
  teamId?: string;
  clearLastUnread?: boolean;
  /** For a channel that opens by itself on a tablet: only if no other is open by then, and below whatever lies over it. */
  standsIn?: boolean;
}

/**
 * Opens a channel: makes it the current one, marks it as read and shows it. `teamId` is the team in which a direct or
 * group message opens. Unless `clearLastUnread` is set, a channel that was unread stays in the list's unread section
 * while it is open. When called twice at once, the later call wins.
 */
export const switchToChannel = (
  serverUrl: string,
  channelId: string,
  { teamId, clearLastUnread = false, standsIn = false }: SwitchToChannelOptions = {},
) =>
  attemptLocally(
    `Failed to switch to channelId ${channelId} teamId ${teamId} error`,
    serverUrl,
    ({ database, operator }) =>
      inTurn('switch', serverUrl, async () => {
        const start = Date.now();
        const reading = readChannelAhead(database, channelId);
        const [current, myChannel, channel] = await Promise.all([
          getCommonSystemValues(database),
          getMyChannel(database, channelId),
          getChannelById(database, channelId),
        ]);
        if (!myChannel || !channel || (standsIn && current.currentChannelId)) return { models: [] };
        if (!channel.teamId && teamId && !(await getTeamById(database, teamId))) {
          return { error: new Error(`team with id ${teamId} not found`) };
        }

        EphemeralStoreSingleton.addSwitchingToChannel(channelId);
        EphemeralStoreSingleton.noteLookAtChannel();
        void PushNotificationsSingleton.removeChannelNotifications(serverUrl, channelId);
        const visit = {
          serverUrl,
          myChannel,
          teamId: channel.teamId || teamId || current.currentTeamId,
          lastUnreadChannelId: myChannel.isUnread && !clearLastUnread ? channelId : '',
          current,
          reading,
        };
        const models = isTablet()
          ? await openOnTablet(operator, visit, { keepScreens: standsIn })
          : await openOnPhone(operator, visit);
        logInfo('channel switch to', channelId, Date.now() - start, 'ms');
        return { models };
      }),
  );

interface Visit {
  serverUrl: string;
  myChannel: MyChannelModel;
  teamId: string;
  lastUnreadChannelId: string;
  /** What was current before. */
  current: CommonSystemValues;
  /** Ends when the screen can show the channel's posts at once, or after a short wait. */
  reading: Promise<unknown> | undefined;
}

/** Empties the pane beside the list, stores the visit, then shows the channel there. */
async function openOnTablet(operator: ServerDataOperator, visit: Visit, { keepScreens }: { keepScreens: boolean }) {
  const { currentChannelId } = visit.current;
  if (currentChannelId && currentChannelId !== visit.myChannel.id) await setCurrentChannelId(operator, '');
  const models = await prepareVisit(operator, visit);
  await Promise.all([operator.batchRecords(models, 'switchToChannel'), visit.reading]);
  if (!keepScreens) void dismissAllModalsAndPopToRoot();
  DeviceEvents.emit(Navigation.NAVIGATION_HOME, Screens.CHANNEL);
  DeviceEvents.emit(Events.ACTIVE_SCREEN, Screens.CHANNEL); // otherwise the list would still mark threads or drafts as open
  return models;
}

/**
 * Shows the channel while the visit is still being stored, which takes long while much is being loaded. If it can't be
 * stored, goes back to the list.
 */
async function openOnPhone(operator: ServerDataOperator, visit: Visit) {
  const models = await prepareVisit(operator, visit);
  const store = () => operator.batchRecords(models, 'switchToChannel');
  const show = () =>
    void dismissAllModalsAndPopToScreen(Screens.CHANNEL, '', { options: { topBar: { visible: false } } });
  if (!(await showsPrepared(operator.database, visit.myChannel.id))) {
    await Promise.all([store(), visit.reading]);
    show();
    return models;
  }
  const [stored] = await Promise.allSettled([store(), Promise.resolve(visit.reading).then(show)]);
  if (stored.status === 'rejected') {
    void dismissAllModalsAndPopToRoot();
    throw stored.reason;
  }
  return models;
}

/**
 * Whether the channel's screen may open before the visit is stored. A new screen may, since it reads prepared values. A
 * screen that is already open must wait. So must the very first visit: the current channel's id has no row yet, and so
 * no prepared value.
 */
async function showsPrepared(database: Database, channelId: string): Promise<boolean> {
  const isOpen = NavigationStoreSingleton.getScreensInStack().includes(Screens.CHANNEL);
  return !isOpen && (await getCurrentChannelId(database)) === channelId;
}

/**
 * Prepares the channel as read, as the current one with its team, and as the first in the histories of visited channels
 * and teams.
 */
async function prepareVisit(operator: ServerDataOperator, visit: Visit): Promise<Model[]> {
  const { serverUrl, myChannel, teamId, lastUnreadChannelId, current } = visit;
  const isOtherTeam = teamId !== current.currentTeamId;
  const isOtherChannel = myChannel.id !== current.currentChannelId;
  const values = {
    lastUnreadChannelId: lastUnreadChannelId === current.lastUnreadChannelId ? undefined : lastUnreadChannelId,
    currentChannelId: isOtherChannel ? myChannel.id : undefined,
    currentTeamId: isOtherTeam ? teamId : undefined,
  };
  const models: Model[][] = await Promise.all([
    [prepareAsViewed(serverUrl, myChannel)],
    prepareCommonSystemValues(operator, values),
    isOtherTeam ? addTeamToTeamHistory(operator, teamId, { prepareRecordsOnly: true }) : [],
    teamId && (isOtherTeam || isOtherChannel)
      ? addChannelToTeamHistory(operator, teamId, { channelId: myChannel.id, prepareRecordsOnly: true })
      : [],
  ]);
  return models.flat();
}

// The user's view of a channel. These functions return the error "not a member" if the user isn't in the channel.

interface ViewOptions {
  /** Leaves the view times unchanged, and so the line above new messages in its place. */
  keepViewTimes?: boolean;
}

/** Marks a channel as read, and removes its notifications. */
export const markChannelAsViewed = (serverUrl: string, channelId: string, options?: ViewOptions) =>
  attemptLocally('Failed markChannelAsViewed', serverUrl, async ({ database, operator }) => {
    const member = await getMyChannel(database, channelId);
    if (!member) return { error: new Error('not a member') };
    await operator.batchRecords([prepareAsViewed(serverUrl, member, options)], 'markChannelAsViewed');
    void PushNotificationsSingleton.removeChannelNotifications(serverUrl, channelId);
    return { member };
  });

/** Prepares a channel as read. */
export const prepareAsViewed = (
  serverUrl: string,
  member: MyChannelModel,
  { keepViewTimes = false }: ViewOptions = {},
) =>
  member.prepareUpdate((row) => {
    if (!keepViewTimes && !row.isUnread) row.messageCount = 0;
    row.isUnread = false;
    row.mentionsCount = 0;
    row.manuallyUnread = false;
    if (keepViewTimes) return;
    row.viewedAt = row.lastViewedAt;
    row.lastViewedAt = Math.max(serverNow(serverUrl), row.lastPostAt);
  });

/**
 * Marks a channel as unread because the user asked for it. `lastViewedAt` is the time of the first message that counts
 * as new.
 */
export const markChannelAsUnread = (
  serverUrl: string,
  channelId: string,
  { messageCount, mentionsCount, lastViewedAt }: { messageCount: number; mentionsCount: number; lastViewedAt: number },
) =>
  changeMyChannel('markChannelAsUnread', serverUrl, {
    channelId,
    change: (member) => {
      member.viewedAt = lastViewedAt - 1;
      member.lastViewedAt = lastViewedAt - 1;
      member.messageCount = messageCount;
      member.mentionsCount = mentionsCount;
      member.manuallyUnread = true;
      member.isUnread = true;
    },
  });

/**
 * Notes that the user no longer looks at a channel: posts that come from now on are new, and the line above them stands
 * below all earlier posts. A channel that was marked as unread by hand keeps its line.
 */
export function noteChannelLeft(serverUrl: string, channelId: string) {
  EphemeralStoreSingleton.removeSwitchingToChannel(channelId); // it may have been opened again while it was open
  return changeMyChannel('noteChannelLeft', serverUrl, {
    channelId,
    change: (member) => {
      member.lastViewedAt = member.lastPostAt;
    },
    isNeeded: ({ lastPostAt, lastViewedAt, manuallyUnread }) => !manuallyUnread && lastPostAt > lastViewedAt,
  });
}

export const resetMessageCount = (serverUrl: string, channelId: string) =>
  changeMyChannel('resetMessageCount', serverUrl, {
    channelId,
    change: (member) => {
      member.messageCount = 0;
    },
  });

/** Stores when the last post was written. Gives no `member` if the stored time isn't earlier. @public */
export const updateLastPostAt = (serverUrl: string, channelId: string, lastPostAt: number) =>
  changeMyChannel('updateLastPostAt', serverUrl, {
    channelId,
    change: (member) => {
      member.lastPostAt = lastPostAt;
    },
    isNeeded: (member) => lastPostAt > member.lastPostAt,
  });

/** Stores up to when the posts were fetched. Gives no `member` if the stored time isn't earlier. @public */
export const updateMyChannelLastFetchedAt = (serverUrl: string, channelId: string, lastFetchedAt: number) =>
  changeMyChannel('updateMyChannelLastFetchedAt', serverUrl, {
    channelId,
    change: (member) => {
      member.lastFetchedAt = lastFetchedAt;
    },
    isNeeded: (member) => lastFetchedAt > member.lastFetchedAt,
  });

interface ChangeMyChannelOptions {
  channelId: string;
  change: (member: MyChannelModel) => void;
  isNeeded?: (member: MyChannelModel) => boolean;
}

const changeMyChannel = (
  name: string,
  serverUrl: string,
  { channelId, change, isNeeded = () => true }: ChangeMyChannelOptions,
) =>
  attemptLocally(`Failed ${name}`, serverUrl, async ({ database, operator }) => {
    const member = await getMyChannel(database, channelId);
    if (!member) return { error: new Error('not a member') };
    if (!isNeeded(member)) return {};
    await operator.batchRecords([member.prepareUpdate(change)], name);
    return { member };
  });

/** Stores the user's new roles in a channel. Does nothing if the user isn't in it. @public */
export const updateMyChannelFromWebsocket = (
  serverUrl: string,
  { channel_id, roles }: Pick<ApiChannelMembership, 'channel_id' | 'roles'>,
) =>
  attemptLocally('Failed updateMyChannelFromWebsocket', serverUrl, async ({ database, operator }) => {
    const model = await getMyChannel(database, channel_id);
    model?.prepareUpdate((member) => {
      member.roles = roles;
    });
    if (model) await operator.batchRecords([model], 'updateMyChannelFromWebsocket');
    return { model };
  });

interface ChannelTimes {
  lastPostAt?: number;
  lastFetchedAt?: number;
}

/**
 * Prepares later times of a channel. The times only ever rise: gives no record if neither is later than the stored one.
 * `NaN`, the time of an incomplete post, changes nothing.
 */
export async function prepareChannelTimes(
  database: Database,
  channelId: string,
  { lastPostAt = 0, lastFetchedAt = 0 }: ChannelTimes,
): Promise<MyChannelModel[]> {
  const member = await getMyChannel(database, channelId);
  if (!member) return [];
  const later = {
    ...(lastPostAt > member.lastPostAt && { lastPostAt }),
    ...(lastFetchedAt > member.lastFetchedAt && { lastFetchedAt }),
  };
  return Object.keys(later).length ? [member.prepareUpdate((row) => Object.assign(row, later))] : [];
}

// Channels.

/** Marks a channel as archived or, with 0, as restored. */
export const setChannelDeleteAt = (serverUrl: string, channelId: string, deleteAt: number) =>
  attemptLocally('FAILED TO BATCH CHANGES FOR CHANNEL DELETE AT', serverUrl, async ({ database, operator }) => {
    const channel = await getChannelById(database, channelId);
    if (!channel) return { error: new Error(`channel with id ${channelId} not found`) };
    channel.prepareUpdate((row) => {
      row.deleteAt = deleteAt;
    });
    await operator.batchRecords([channel], 'setChannelDeleteAt');
    return { models: [channel] };
  });

/** Stores a channel's header and purpose. @public */
export const updateChannelInfoFromChannel = (serverUrl: string, channel: ApiChannel) =>
  attemptLocally('Failed updateChannelInfoFromChannel', serverUrl, async ({ operator }) => ({
    model: await operator.handleChannelInfo({ channelInfos: [toChannelInfo(channel)], prepareRecordsOnly: false }),
  }));

/** Deletes the channel and all that belongs to it. */
export const removeCurrentUserFromChannel = (serverUrl: string, channelId: string) =>
  attemptLocally('failed to removeCurrentUserFromChannel', serverUrl, ({ database, operator }) =>
    inPostTurn(serverUrl, async () => {
      const myChannel = await getMyChannel(database, channelId);
      if (!myChannel) return {};
      const channel = await myChannel.channel.fetch();
      if (!channel) throw new Error('myChannel present but no channel on the database');
      if (channel.teamId) await removeChannelFromTeamHistory(operator, channel.teamId, channelId);
      const models = await prepareDeleteChannel(channel);
      await operator.batchRecords(models, 'removeCurrentUserFromChannel');
      return { models };
    }),
  );

/** Switches the channel list's filter for unread channels on or off. */
export const showUnreadChannelsOnly = (serverUrl: string, { onlyUnreads }: { onlyUnreads: boolean }) =>
  attemptLocally('Failed showUnreadChannelsOnly', serverUrl, async ({ operator }) => {
    const systems = [{ id: SYSTEM_IDENTIFIERS.ONLY_UNREADS, value: JSON.stringify(onlyUnreads) }];
    return { models: await operator.handleSystem({ systems, prepareRecordsOnly: false }) };
  });

/**
 * `isCRTEnabled` tells whether threads are collapsed, so that only root posts count. It is read from the store when it
 * is missing.
 */
export const storeMyChannelsForTeam = (
  serverUrl: string,
  channels: ApiChannel[],
  { memberships, isCRTEnabled }: { memberships: ApiChannelMembership[]; isCRTEnabled?: boolean },
) =>
  attemptLocally('Failed storeMyChannelsForTeam', serverUrl, async ({ operator }) => {
    const pending = await prepareMyChannelsForTeam(operator, channels, { channelMembers: memberships, isCRTEnabled });
    return resolveAndFlattenModels(operator, pending, 'storeMyChannelsForTeam');
  });

/** As `storeMyChannelsForTeam`, but ignores memberships in other channels. @public */
export function storeAllMyChannels(
  serverUrl: string,
  channels: ApiChannel[],
  { memberships, isCRTEnabled }: { memberships: ApiChannelMembership[]; isCRTEnabled?: boolean },
) {
  const given = new Set(channels.map(({ id }) => id));
  const known = memberships.filter(({ channel_id }) => given.has(channel_id));
  return storeMyChannelsForTeam(serverUrl, channels, { memberships: known, isCRTEnabled });
}

/** Writes records that are still being prepared. Never rejects: if it fails, it gives the `error` and no `models`. */
export async function resolveAndFlattenModels(
  operator: ServerDataOperator,
  pending: PendingRecords,
  description: string,
): Promise<{ models: Model[]; error?: Error }> {
  try {
    const models = (await Promise.all(pending)).flat();
    await operator.batchRecordsInSlices(models, description);
    return { models };
  } catch (error) {
    logError(`Failed resolveAndFlattenModels of ${description}`, error);
    return { models: [], error: asError(error) };
  }
}

// The names of direct and group messages, which are made of their members' names.

/**
 * Makes the names of direct and group messages from the stored users, for all of them or only for `channelIds`. Call it
 * after storing anything that may change names. Calls run one after the other.
 */
export const updateDmGmDisplayName = (serverUrl: string, channelIds?: string[]) =>
  attemptLocally('Failed updateDmGmDisplayName', serverUrl, ({ database }) =>
    inTurn('names', serverUrl, async () => {
      const userId = await getCurrentUserId(database);
      if (!userId) return { error: new Error('The current user id could not be retrieved from the database') };
      const all = queryUserChannelsByTypes(database, userId, [General.GM_CHANNEL, General.DM_CHANNEL]);
      const channels = await (channelIds ? all.extend(where('id', oneOf(channelIds))) : all).fetch();
      const users = await queryUsersById(database, await getNamedUserIds(database, userId, channels)).fetch();
      const { error } = await updateChannelsDisplayName(serverUrl, channels, users);
      return error ? { error } : { channels };
    }),
  );

/** Renames direct and group messages that have any of `users` as a member. */
export const updateChannelsDisplayName = (
  serverUrl: string,
  channels: ChannelModel[],
  users: (UserModel | ApiUser)[],
) =>
  attemptLocally('Failed updateChannelsDisplayName', serverUrl, async ({ database, operator }) => {
    const currentUser = await getCurrentUser(database);
    if (!currentUser) return {};
    const nameOf = await channelNaming(database, currentUser, { channels, users });
    const models = channels.flatMap((channel) => {
      const name = nameOf(channel);
      if (!name || name === channel.displayName) return [];
      return channel.prepareUpdate((row) => {
        row.displayName = extractChannelDisplayName({ type: row.type, display_name: name, fake: true }, row);
      });
    });
    await operator.batchRecords(models, 'updateChannelsDisplayName');
    return { models };
  });
