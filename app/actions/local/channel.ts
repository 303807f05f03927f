/** Channels, and the user's own view of them, as the device keeps them. */

import { DeviceEventEmitter } from 'react-native';
import { attemptLocally, type PrepareOptions } from '@/actions/attempt';
import { Events, General, Navigation, Screens } from '@/constants';
import { SYSTEM_IDENTIFIERS } from '@/constants/database';
import type { ChannelModel } from '@/database/models/channel';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { UserModel } from '@/database/models/user';
import { oneOf, where } from '@/database/objects/conditions';
import type { Model } from '@/database/objects/model';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getChannelById, getMyChannel, queryUserChannelsByTypes } from '@/database/queries/channel';
import {
  type PendingRecords,
  prepareAllMyChannels,
  prepareDeleteChannel,
  prepareMyChannelsForTeam,
} from '@/database/queries/channel_preparation';
import {
  type CommonSystemValues,
  getCommonSystemValues,
  getCurrentUserId,
  prepareCommonSystemValues,
  setCurrentChannelId,
} from '@/database/queries/system';
import {
  addChannelToTeamHistory,
  addTeamToTeamHistory,
  getTeamById,
  removeChannelFromTeamHistory,
} from '@/database/queries/team';
import { getCurrentUser, queryUsersById } from '@/database/queries/user';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import { dismissAllModalsAndPopToRoot, dismissAllModalsAndPopToScreen } from '@/navigation/navigation';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiUser } from '@/types/user';
import { inTurn } from '@/utils/async/in_turn';
import { isTablet } from '@/utils/device';
import { logInfo } from '@/utils/log';
import { extractChannelDisplayName } from '@/utils/store';
import { channelNaming, getNamedUserIds } from './channel_names';
import { readChannelAhead } from './channel_reader';
import { inPostTurn } from './post_turn';

interface SwitchToChannelOptions extends PrepareOptions {
  teamId?: string;
  clearLastUnread?: boolean;
}

/**
 * Makes a channel the current one, read, and shows it. `teamId` is the team in which to open a direct or group message.
 * `clearLastUnread` lets the channel leave the unread section. Of two switches at once, the later one holds.
 */
export const switchToChannel = (
  serverUrl: string,
  channelId: string,
  { teamId, clearLastUnread = false, prepareRecordsOnly = false }: SwitchToChannelOptions = {},
) =>
  attemptLocally(
    `Failed to switch to channelId ${channelId} teamId ${teamId} error`,
    serverUrl,
    ({ database, operator }) =>
      inTurn(`switch ${serverUrl}`, async () => {
        const start = Date.now();
        const onTablet = isTablet();
        const reading = readChannelAhead(database, channelId);
        const [current, myChannel] = await Promise.all([
          getCommonSystemValues(database),
          getMyChannel(database, channelId),
        ]);
        const channel = await myChannel?.channel.fetch();
        if (!myChannel || !channel) return { models: [] };
        if (!channel.teamId && teamId && !(await getTeamById(database, teamId))) {
          return { error: new Error(`team with id ${teamId} not found`) };
        }

        EphemeralStoreSingleton.addSwitchingToChannel(channelId);
        const { currentChannelId, currentTeamId } = current;
        if (onTablet && currentChannelId && currentChannelId !== channelId) await setCurrentChannelId(operator, '');
        const prepared = await prepareVisit(operator, current, {
          channelId,
          teamId: channel.teamId || teamId || currentTeamId,
          lastUnreadChannelId: myChannel.isUnread && !clearLastUnread ? channelId : '',
        });
        const { member } = await markChannelAsViewed(serverUrl, channelId, { prepareRecordsOnly: true });
        const models = [...prepared, ...(member ? [member] : [])];
        if (!prepareRecordsOnly) await operator.batchRecords(models, 'switchToChannel');

        await reading;
        showChannel(onTablet);
        logInfo('channel switch to', channel.displayName, channelId, Date.now() - start, 'ms');
        return { models };
      }),
  );

interface Visit {
  channelId: string;
  teamId: string;
  lastUnreadChannelId: string;
}

/** Channel and team become the current and the last visited ones, as far as they aren't. */
async function prepareVisit(operator: ServerDataOperator, current: CommonSystemValues, visit: Visit) {
  const { channelId, teamId, lastUnreadChannelId } = visit;
  const isOtherTeam = teamId !== current.currentTeamId;
  const isOtherChannel = channelId !== current.currentChannelId;
  const values = {
    lastUnreadChannelId,
    currentChannelId: isOtherChannel ? channelId : undefined,
    currentTeamId: isOtherTeam ? teamId : undefined,
  };
  const models: Model[][] = await Promise.all([
    prepareCommonSystemValues(operator, values),
    isOtherTeam ? addTeamToTeamHistory(operator, teamId, { prepareRecordsOnly: true }) : [],
    teamId && (isOtherTeam || isOtherChannel)
      ? addChannelToTeamHistory(operator, teamId, { channelId, prepareRecordsOnly: true })
      : [],
  ]);
  return models.flat();
}

function showChannel(onTablet: boolean) {
  if (onTablet) {
    void dismissAllModalsAndPopToRoot();
    DeviceEventEmitter.emit(Navigation.NAVIGATION_HOME, Screens.CHANNEL);
    DeviceEventEmitter.emit(Events.ACTIVE_SCREEN, Screens.CHANNEL); // or the list would go on marking threads or drafts
  } else {
    void dismissAllModalsAndPopToScreen(Screens.CHANNEL, '', { options: { topBar: { visible: false } } });
  }
}

// The user's own view of a channel. Where they have none, these give the error "not a member".

/** The line of new messages follows from the view times, which `keepViewTimes` leaves alone. */
export async function markChannelAsViewed(
  serverUrl: string,
  channelId: string,
  { keepViewTimes = false, prepareRecordsOnly = false }: PrepareOptions & { keepViewTimes?: boolean } = {},
) {
  const result = await changeMyChannel('markChannelAsViewed', serverUrl, {
    channelId,
    prepareRecordsOnly,
    change: (member) => {
      member.isUnread = false;
      member.mentionsCount = 0;
      member.manuallyUnread = false;
      if (keepViewTimes) return;
      member.viewedAt = member.lastViewedAt;
      member.lastViewedAt = Date.now();
    },
  });
  if (result.member) void PushNotificationsSingleton.removeChannelNotifications(serverUrl, channelId);
  return result;
}

/** By hand. `lastViewedAt` is the time of the first message that is to count as new. */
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

export const resetMessageCount = (serverUrl: string, channelId: string) =>
  changeMyChannel('resetMessageCount', serverUrl, {
    channelId,
    change: (member) => {
      member.messageCount = 0;
    },
  });

/** Gives no member when the stored time isn't earlier. */
export const updateLastPostAt = (
  serverUrl: string,
  channelId: string,
  { lastPostAt, prepareRecordsOnly = false }: PrepareOptions & { lastPostAt: number },
) =>
  raiseTime('updateLastPostAt', serverUrl, { channelId, property: 'lastPostAt', time: lastPostAt, prepareRecordsOnly });

/** Gives no member when the stored time isn't earlier. */
export const updateMyChannelLastFetchedAt = (
  serverUrl: string,
  channelId: string,
  { lastFetchedAt, prepareRecordsOnly = false }: PrepareOptions & { lastFetchedAt: number },
) =>
  raiseTime('updateMyChannelLastFetchedAt', serverUrl, {
    channelId,
    property: 'lastFetchedAt',
    time: lastFetchedAt,
    prepareRecordsOnly,
  });

interface RaiseTimeOptions extends PrepareOptions {
  channelId: string;
  property: 'lastPostAt' | 'lastFetchedAt';
  time: number;
}

const raiseTime = (
  name: string,
  serverUrl: string,
  { channelId, property, time, prepareRecordsOnly }: RaiseTimeOptions,
) =>
  changeMyChannel(name, serverUrl, {
    channelId,
    prepareRecordsOnly,
    change: (member) => {
      member[property] = time;
    },
    isNeeded: (member) => time > member[property],
  });

interface ChangeMyChannelOptions extends PrepareOptions {
  channelId: string;
  change: (member: MyChannelModel) => void;
  isNeeded?: (member: MyChannelModel) => boolean;
}

const changeMyChannel = (
  name: string,
  serverUrl: string,
  { channelId, prepareRecordsOnly = false, change, isNeeded = () => true }: ChangeMyChannelOptions,
) =>
  attemptLocally(`Failed ${name}`, serverUrl, async ({ database, operator }) => {
    const member = await getMyChannel(database, channelId);
    if (!member) return { error: new Error('not a member') };
    if (!isNeeded(member)) return {};
    member.prepareUpdate(change);
    if (!prepareRecordsOnly) await operator.batchRecords([member], name);
    return { member };
  });

/** Takes over the roles. */
export const updateMyChannelFromWebsocket = (
  serverUrl: string,
  { channel_id, roles }: Pick<ApiChannelMembership, 'channel_id' | 'roles'>,
  { prepareRecordsOnly = false }: PrepareOptions = {},
) =>
  attemptLocally('Failed updateMyChannelFromWebsocket', serverUrl, async ({ database, operator }) => {
    const model = await getMyChannel(database, channel_id);
    if (!model) return {};
    model.prepareUpdate((member) => {
      member.roles = roles;
    });
    if (!prepareRecordsOnly) await operator.batchRecords([model], 'updateMyChannelFromWebsocket');
    return { model };
  });

// Channels.

/** 0 restores an archived channel. */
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

/** Takes over header and purpose. */
export const updateChannelInfoFromChannel = (
  serverUrl: string,
  { id, header, purpose }: Pick<ApiChannel, 'id' | 'header' | 'purpose'>,
  { prepareRecordsOnly = false }: PrepareOptions = {},
) =>
  attemptLocally('Failed updateChannelInfoFromChannel', serverUrl, async ({ operator }) => {
    const channelInfos = [{ id, header, purpose }];
    const model = await operator.handleChannelInfo({ channelInfos, prepareRecordsOnly: true });
    if (!prepareRecordsOnly) await operator.batchRecords(model, 'updateChannelInfoFromChannel');
    return { model };
  });

/** Deletes the channel and all that hangs off it. Who only has it prepared does so, and writes it, within a post turn. */
export const removeCurrentUserFromChannel = (
  serverUrl: string,
  channelId: string,
  { prepareRecordsOnly = false }: PrepareOptions = {},
) =>
  attemptLocally('failed to removeCurrentUserFromChannel', serverUrl, ({ database, operator }) => {
    const prepare = async () => {
      const myChannel = await getMyChannel(database, channelId);
      if (!myChannel) return [];
      const channel = await myChannel.channel.fetch();
      if (!channel) throw new Error('myChannel present but no channel on the database');
      if (channel.teamId) await removeChannelFromTeamHistory(operator, channel.teamId, channelId);
      return prepareDeleteChannel(channel);
    };
    const remove = async () => {
      const models = await prepare();
      await operator.batchRecords(models, 'removeCurrentUserFromChannel');
      return models;
    };
    return (prepareRecordsOnly ? prepare() : inPostTurn(serverUrl, remove)).then((models) => ({ models }));
  });

/** The filter of the channel list. */
export const showUnreadChannelsOnly = (serverUrl: string, { onlyUnreads }: { onlyUnreads: boolean }) =>
  attemptLocally('Failed showUnreadChannelsOnly', serverUrl, async ({ operator }) => {
    const systems = [{ id: SYSTEM_IDENTIFIERS.ONLY_UNREADS, value: JSON.stringify(onlyUnreads) }];
    return { models: await operator.handleSystem({ systems, prepareRecordsOnly: false }) };
  });

/** While threads are collapsed, `isCRTEnabled`, only root posts count. It's read from the store when it isn't given. */
export const storeMyChannelsForTeam = (
  serverUrl: string,
  channels: ApiChannel[],
  { memberships, isCRTEnabled }: { memberships: ApiChannelMembership[]; isCRTEnabled?: boolean },
) =>
  attemptLocally('Failed storeMyChannelsForTeam', serverUrl, async ({ operator }) => {
    const pending = await prepareMyChannelsForTeam(operator, channels, { channelMembers: memberships, isCRTEnabled });
    return storeAll(operator, pending, { label: 'storeMyChannelsForTeam' });
  });

interface StoreAllMyChannelsOptions extends PrepareOptions {
  memberships: ApiChannelMembership[];
  isCRTEnabled: boolean;
}

/** Memberships of other channels than the given ones are left out. */
export const storeAllMyChannels = (
  serverUrl: string,
  channels: ApiChannel[],
  { memberships, isCRTEnabled, prepareRecordsOnly = false }: StoreAllMyChannelsOptions,
) =>
  attemptLocally(`Failed storeAllMyChannels of ${channels.length} channels`, serverUrl, async ({ operator }) => {
    const given = new Set(channels.map(({ id }) => id));
    const known = memberships.filter(({ channel_id }) => given.has(channel_id));
    const pending = await prepareAllMyChannels(operator, channels, { channelMembers: known, isCRTEnabled });
    return storeAll(operator, pending, { label: 'storeAllMyChannels', prepareRecordsOnly });
  });

async function storeAll(
  operator: ServerDataOperator,
  pending: PendingRecords,
  { label, prepareRecordsOnly = false }: PrepareOptions & { label: string },
) {
  const models = (await Promise.all(pending)).flat();
  if (!prepareRecordsOnly) await operator.batchRecordsInSlices(models, label);
  return { models };
}

// The names of direct and group messages, which follow from their members'.

/**
 * Works out their names anew from what is stored: of all of them, unless some are given. Of several calls the last one
 * holds, so call it after storing anything that names follow from.
 */
export const updateDmGmDisplayName = (serverUrl: string, channelIds?: string[]) =>
  attemptLocally('Failed updateDmGmDisplayName', serverUrl, ({ database }) =>
    inTurn(`names ${serverUrl}`, async () => {
      const userId = await getCurrentUserId(database);
      if (!userId) return { error: new Error('The current user id could not be retrieved from the database') };
      const all = queryUserChannelsByTypes(database, userId, [General.GM_CHANNEL, General.DM_CHANNEL]);
      const channels = await (channelIds ? all.extend(where('id', oneOf(channelIds))) : all).fetch();
      const users = await queryUsersById(database, await getNamedUserIds(database, userId, channels)).fetch();
      const { error } = await updateChannelsDisplayName(serverUrl, channels, users);
      return error ? { error } : { channels };
    }),
  );

/** Channels without any of the users keep their names. */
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
