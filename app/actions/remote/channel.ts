/** Changes channels, and the user's settings in them. */
import { attempt } from '@/actions/attempt';
import { handleConvertedGMCategories } from '@/actions/local/category';
import { removeCurrentUserFromChannel, setChannelDeleteAt } from '@/actions/local/channel';
import { General } from '@/constants';
import type { Model } from '@/database/objects/model';
import { getChannelById, getChannelInfo, queryMyChannelSettingsByIds } from '@/database/queries/channel';
import { getConfigValue } from '@/database/queries/config';
import { getCurrentUserId } from '@/database/queries/system';
import { showMuteChannelSnackbar } from '@/navigation/snack_bar';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import type { ApiChannel, ApiChannelNotifyProps } from '@/types/channel';
import { generateChannelNameFromDisplayName, isDMorGM } from '@/utils/channel';
import { fetchMemberInChannel } from './load_channels';

const { MENTION, PRIVATE_CHANNEL } = General;

export const patchChannel = (serverUrl: string, channelId: string, patch: Partial<ApiChannel>) =>
  attempt('error on patchChannel', serverUrl, async ({ client, database, operator }) => {
    const channel = await client.patchChannel(channelId, patch);
    const { display_name, header, purpose, type } = channel;
    const models: Model[] = [];
    const info = await getChannelInfo(database, channelId);
    if (info && (info.purpose !== purpose || info.header !== header)) {
      const changed = info.prepareUpdate((row) => {
        row.purpose = purpose;
        row.header = header;
      });
      models.push(changed);
    }
    const stored = await getChannelById(database, channelId);
    if (stored && (stored.displayName !== display_name || stored.type !== type)) {
      const changed = stored.prepareUpdate((row) => {
        row.type = type;
        // The app itself names direct and group messages.
        if (!isDMorGM(channel)) row.displayName = display_name;
      });
      models.push(changed);
    }
    await operator.batchRecords(models, 'patchChannel');
    return { channel };
  });

/** It goes from the device, unless the server lets people see archived channels. */
export const archiveChannel = (serverUrl: string, channelId: string) =>
  attempt('error on archiveChannel', serverUrl, ({ client, database }) =>
    whileArchiving(channelId, async () => {
      await client.deleteChannel(channelId);
      const staysVisible = (await getConfigValue(database, 'ExperimentalViewArchivedChannels')) === 'true';
      if (staysVisible) await setChannelDeleteAt(serverUrl, channelId, Date.now());
      else await removeCurrentUserFromChannel(serverUrl, channelId);
      return {};
    }),
  );

export const unarchiveChannel = (serverUrl: string, channelId: string) =>
  attempt('error on unarchiveChannel', serverUrl, ({ client }) =>
    whileArchiving(channelId, async () => {
      await client.unarchiveChannel(channelId);
      await setChannelDeleteAt(serverUrl, channelId, 0);
      return {};
    }),
  );

async function whileArchiving<T>(channelId: string, work: () => Promise<T>): Promise<T> {
  EphemeralStoreSingleton.addArchivingChannel(channelId);
  try {
    return await work();
  } finally {
    EphemeralStoreSingleton.removeArchivingChannel(channelId);
  }
}

export const convertChannelToPrivate = (serverUrl: string, channelId: string) =>
  attempt('error on convertChannelToPrivate', serverUrl, ({ client, database, operator }) =>
    whileConverting(channelId, async () => {
      await client.convertChannelToPrivate(channelId);
      const channel = await getChannelById(database, channelId);
      channel?.prepareUpdate((row) => {
        row.type = PRIVATE_CHANNEL;
      });
      if (channel) await operator.batchRecords([channel], 'convertChannelToPrivate');
      return {};
    }),
  );

export const convertGroupMessageToPrivateChannel = (
  serverUrl: string,
  channelId: string,
  teamId: string,
  displayName: string,
) =>
  attempt('error on convertGroupMessageToPrivateChannel', serverUrl, ({ client, database, operator }) =>
    whileConverting(channelId, async () => {
      const name = generateChannelNameFromDisplayName(displayName);
      const updatedChannel = await client.convertGroupMessageToPrivateChannel(channelId, teamId, displayName, name);
      const channel = await getChannelById(database, channelId);
      if (channel) {
        channel.prepareUpdate((row) => {
          row.type = PRIVATE_CHANNEL;
          row.displayName = displayName;
          row.name = name;
          row.teamId = teamId;
        });
        const { models = [] } = await handleConvertedGMCategories(serverUrl, channelId, teamId, true);
        await operator.batchRecords([channel, ...models], 'convertGroupMessageToPrivateChannel');
      }
      return { updatedChannel };
    }),
  );

async function whileConverting<T>(channelId: string, work: () => Promise<T>): Promise<T> {
  EphemeralStoreSingleton.addConvertingChannel(channelId);
  try {
    return await work();
  } finally {
    EphemeralStoreSingleton.removeConvertingChannel(channelId);
  }
}

/** Where a group message can become a channel. */
export const fetchGroupMessageMembersCommonTeams = (serverUrl: string, channelId: string) =>
  attempt('error on getGroupMessageMembersCommonTeams', serverUrl, async ({ client }) => ({
    teams: await client.getGroupMessageMembersCommonTeams(channelId),
  }));

export const toggleMuteChannel = (serverUrl: string, channelId: string, showSnackBar = false) =>
  attempt('error on toggleMuteChannel', serverUrl, async ({ database, operator }) => {
    const [settings] = await queryMyChannelSettingsByIds(database, [channelId]).fetch();
    if (!settings) return { error: new Error('not a member') };
    const mark_unread: ApiChannelNotifyProps['mark_unread'] =
      settings.notifyProps?.mark_unread === MENTION ? 'all' : MENTION;
    const notifyProps = { ...settings.notifyProps, mark_unread };
    const { error } = await updateChannelNotifyProps(serverUrl, channelId, notifyProps);
    if (error) return { error };

    settings.prepareUpdate((row) => {
      row.notifyProps = notifyProps;
    });
    await operator.batchRecords([settings], 'toggleMuteChannel');
    if (showSnackBar) {
      void showMuteChannelSnackbar(mark_unread === MENTION, () => toggleMuteChannel(serverUrl, channelId));
    }
    return { notifyProps };
  });

/** The store follows when the server tells of it. */
export const updateChannelNotifyProps = (serverUrl: string, channelId: string, props: ApiChannelNotifyProps) =>
  attempt('error on updateChannelNotifyProps', serverUrl, async ({ client, database }) => {
    const notifyProps = { ...props, channel_id: channelId, user_id: await getCurrentUserId(database) };
    await client.updateChannelNotifyProps(notifyProps);
    return { notifyProps };
  });

export const updateChannelMemberSchemeRoles = (
  serverUrl: string,
  channelId: string,
  userId: string,
  isSchemeUser: boolean,
  isSchemeAdmin: boolean,
  fetchOnly = false,
) =>
  attempt('error on updateChannelMemberSchemeRoles', serverUrl, async ({ client }) => {
    await client.updateChannelMemberSchemeRoles(channelId, userId, isSchemeUser, isSchemeAdmin);
    return fetchOnly ? {} : fetchMemberInChannel(serverUrl, channelId, userId);
  });
