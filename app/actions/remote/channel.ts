/** Changes channels, and the user's settings in them, on the server. */

import { attempt, attemptLocally } from '@/actions/attempt';
import { prepareConvertedGMCategories } from '@/actions/local/category';
import { removeCurrentUserFromChannel, setChannelDeleteAt } from '@/actions/local/channel';
import { whileLeaving } from '@/actions/local/leaving';
import { isLike, isMissing, orFoundDone } from '@/actions/lost_answer';
import { about, inOrder, storeAnswer } from '@/actions/order';
import { wish } from '@/actions/wish/wish';
import { Events, General } from '@/constants';
import { toChannelInfo } from '@/database/operator/channel';
import { deleteChannelMembership } from '@/database/operator/channel_preparation';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { getChannelById, queryMyChannelSettingsByIds } from '@/database/queries/channel';
import { getConfigValue } from '@/database/queries/config';
import { t } from '@/i18n/messages';
import { showMuteChannelSnackbar } from '@/navigation/snack_bar';
import type { ApiChannel, ApiChannelNotifyProps } from '@/types/channel';
import { generateChannelNameFromDisplayName, isDMorGM, replaceTakenName } from '@/utils/channel/channel';
import { DeviceEvents } from '@/utils/device_events';
import { closeGoneChannel } from './channel_membership';
import { fetchMemberInChannel } from './load_channels';

const { MENTION, PRIVATE_CHANNEL } = General;

export const patchChannel = (serverUrl: string, channelId: string, patch: Partial<ApiChannel>) =>
  attempt('error on patchChannel', serverUrl, async ({ client, operator }) => ({
    channel: await storeAnswer(serverUrl, about.channel(channelId), {
      ask: () => client.patchChannel(channelId, patch),
      store: (channel) => storePatched(operator, channel),
    }),
  }));

async function storePatched(operator: ServerDataOperator, channel: ApiChannel) {
  const stored = await getChannelById(operator.database, channel.id);
  if (!stored) return;
  const infos = await operator.handleChannelInfo({ channelInfos: [toChannelInfo(channel)], prepareRecordsOnly: true });
  stored.prepareUpdate((row) => {
    row.type = channel.type;
    // The server's names of direct and group messages aren't stored, since the app makes its own.
    if (!isDMorGM(channel)) row.displayName = channel.display_name;
  });
  await operator.batchRecords([...infos, stored], 'patchChannel');
}

/** Archives a channel. Deletes it from the device, and closes it there, unless the server shows archived channels. */
export const archiveChannel = (serverUrl: string, channelId: string) =>
  attempt('error on archiveChannel', serverUrl, ({ client, database, operator }) =>
    inOrder(serverUrl, [about.channel(channelId)], () =>
      whileLeaving(operator, channelId, async () => {
        await client.deleteChannel(channelId);
        const staysVisible = (await getConfigValue(database, 'ExperimentalViewArchivedChannels')) === 'true';
        if (staysVisible) {
          await setChannelDeleteAt(serverUrl, channelId, Date.now());
        } else {
          await removeCurrentUserFromChannel(serverUrl, channelId);
          await closeGoneChannel(serverUrl, operator, channelId);
        }
        return {};
      }),
    ),
  );

export const unarchiveChannel = (serverUrl: string, channelId: string) =>
  attempt('error on unarchiveChannel', serverUrl, ({ client }) =>
    inOrder(serverUrl, [about.channel(channelId)], async () => {
      await orFoundDone(
        () => client.unarchiveChannel(channelId),
        async () => !(await client.getChannel(channelId)).delete_at,
      );
      await setChannelDeleteAt(serverUrl, channelId, 0);
      return {};
    }),
  );

export const convertChannelToPrivate = (serverUrl: string, channelId: string) =>
  attempt('error on convertChannelToPrivate', serverUrl, async ({ client, operator }) => {
    await storeAnswer(serverUrl, about.channel(channelId), {
      ask: () => client.convertChannelToPrivate(channelId),
      store: (channel) => storePatched(operator, channel),
    });
    return {};
  });

export const convertGroupMessageToPrivateChannel = (
  serverUrl: string,
  channelId: string,
  { teamId, displayName }: { teamId: string; displayName: string },
) =>
  attempt('error on convertGroupMessageToPrivateChannel', serverUrl, ({ client, database, operator }) =>
    inOrder(serverUrl, [about.channel(channelId)], async () => {
      const convert = (name: string) =>
        orFoundDone(
          () => client.convertGroupMessageToPrivateChannel(channelId, teamId, { displayName, name }),
          async () => {
            const converted = await client.getChannel(channelId);
            return isLike(converted, { team_id: teamId, display_name: displayName }) && converted;
          },
        );
      const name = generateChannelNameFromDisplayName(displayName);
      const findTaker = () => client.getChannelByName(teamId, name, { includeDeleted: true });
      const updatedChannel = await convert(name).catch(async (refusal) =>
        convert(await replaceTakenName(refusal, displayName, findTaker)),
      );
      const channel = await getChannelById(database, channelId);
      if (channel) {
        channel.prepareUpdate((row) => {
          row.type = PRIVATE_CHANNEL;
          row.displayName = displayName;
          row.name = updatedChannel.name;
          row.teamId = teamId;
        });
        const places = await prepareConvertedGMCategories(operator, channelId, teamId);
        await operator.batchRecords([channel, ...places], 'convertGroupMessageToPrivateChannel');
      }
      return { updatedChannel };
    }),
  );

/** The teams that all members of a group message belong to, and in which it can become a channel. */
export const fetchGroupMessageMembersCommonTeams = (serverUrl: string, channelId: string) =>
  attempt('error on getGroupMessageMembersCommonTeams', serverUrl, async ({ client }) => ({
    teams: await client.getGroupMessageMembersCommonTeams(channelId),
  }));

export const toggleMuteChannel = (
  serverUrl: string,
  channelId: string,
  { showSnackBar = false }: { showSnackBar?: boolean } = {},
) =>
  attemptLocally('error on toggleMuteChannel', serverUrl, async ({ database }) => {
    const [settings] = await queryMyChannelSettingsByIds(database, [channelId]).fetch();
    if (!settings) return { error: new Error('not a member') };
    const mark_unread = settings.notifyProps?.mark_unread === MENTION ? 'all' : MENTION;
    const { error } = await updateChannelNotifyProps(serverUrl, channelId, { mark_unread });
    if (error) return { error };
    if (showSnackBar) {
      void showMuteChannelSnackbar(() => toggleMuteChannel(serverUrl, channelId), { muted: mark_unread === MENTION });
    }
    return { notifyProps: { ...settings.notifyProps, mark_unread } };
  });

/** Changes the given notification settings of a channel, and no others. */
export async function updateChannelNotifyProps(
  serverUrl: string,
  channelId: string,
  notifyProps: ApiChannelNotifyProps,
) {
  const value = { ...notifyProps };
  const { error } = await wish(serverUrl, { kind: 'channel_notify_props', subject: channelId, value, about: MUTE });
  return error ? { error } : { notifyProps };
}

const MUTE = { id: t('channel_info.muted'), defaultMessage: 'Mute' };

const GONE = 'gone';

/**
 * Changes a member's role. If it turns out that this person has left the channel, takes them off the lists of members
 * instead. With `fetchOnly`, asks the server for the change and does nothing else.
 */
export const updateChannelMemberSchemeRoles = (
  serverUrl: string,
  channelId: string,
  {
    userId,
    isSchemeUser,
    isSchemeAdmin,
    fetchOnly = false,
  }: { userId: string; isSchemeUser: boolean; isSchemeAdmin: boolean; fetchOnly?: boolean },
) =>
  attempt('error on updateChannelMemberSchemeRoles', serverUrl, async ({ client, operator }) => {
    const roles = { schemeUser: isSchemeUser, schemeAdmin: isSchemeAdmin };
    const look = async () => {
      const member = client.getChannelMember(channelId, userId);
      return (await isMissing(member)) ? GONE : Boolean((await member).scheme_admin) === isSchemeAdmin;
    };
    const change = await orFoundDone(() => client.updateChannelMemberSchemeRoles(channelId, userId, roles), look);
    if (fetchOnly) return {};
    if (change === GONE) {
      await deleteChannelMembership(operator, userId, { channelId, prepareRecordsOnly: false });
      DeviceEvents.emit(Events.CHANNEL_MEMBER_CHANGED, { serverUrl, channelId, userId, isMember: false });
      return {};
    }
    // The role has changed even if the member's new record can't be fetched, so an error of this request doesn't count.
    const { member } = await fetchMemberInChannel(serverUrl, channelId, { userId });
    return { member };
  });
