import type { IntlShape } from 'react-intl';
import { attempt } from '@/actions/attempt';
import { notePlace } from '@/actions/local/place';
import { General } from '@/constants';
import { getChannelById, getMyChannel } from '@/database/queries/channel';
import { privateChannelJoinPrompt } from '@/navigation/permalink';
import { alertNotJoined } from '@/utils/alerts';
import { joinChannel } from './channel_membership';
import { switchToChannelById } from './channel_switch';

interface Mentioned {
  /** Without an id, the channel is found by its name. */
  id?: string;
  name: string;
  displayName: string;
}

/** Opens a channel that a message mentions, and joins it first if needed. Shows an alert when that fails. */
export async function openMentionedChannel(
  serverUrl: string,
  teamId: string,
  { channel, intl }: { channel: Mentioned; intl: IntlShape },
) {
  if (!channel.id && !channel.displayName) return;
  const { error, channelId } = await becomeMember(serverUrl, teamId, { channel, intl });
  if (error) alertNotJoined(intl, error, channel.displayName);
  else if (channelId) await switchToChannelById(serverUrl, channelId);
}

/**
 * Resolves to the id of the channel to open. It is undefined when the user refuses to join a private channel, or has
 * gone elsewhere meanwhile.
 */
const becomeMember = (
  serverUrl: string,
  teamId: string,
  { channel: { id, name }, intl }: { channel: Mentioned; intl: IntlShape },
) =>
  attempt('error on openMentionedChannel', serverUrl, async ({ database }): Promise<{ channelId?: string }> => {
    if (id && (await getMyChannel(database, id))) return { channelId: id };
    const isStillThere = await notePlace(database);
    const stored = id ? await getChannelById(database, id) : undefined;
    const isPrivate = stored?.type === General.PRIVATE_CHANNEL;
    if (isPrivate && !(await privateChannelJoinPrompt(stored.displayName, intl)).join) return {};
    const { error, channel } = await joinChannel(serverUrl, teamId, { channelId: id, channelName: name });
    if (!channel) throw error ?? new Error();
    return (await isStillThere()) ? { channelId: channel.id } : {};
  });
