import type { ChannelModel } from '@/database/models/channel';
import { switchToChannelById } from './channel_switch';
import { fetchAndSwitchToThread } from './thread';

/** Opens the channel or thread of a draft. A thread is also fetched, since opening it marks its replies as read. */
export const openDraft = (serverUrl: string, { id, teamId }: Pick<ChannelModel, 'id' | 'teamId'>, rootId: string) =>
  rootId ? fetchAndSwitchToThread(serverUrl, rootId) : switchToChannelById(serverUrl, id, { teamId });
