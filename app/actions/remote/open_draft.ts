import { attemptLocally } from '@/actions/attempt';
import type { DraftModel } from '@/database/models/draft';
import { getChannelById } from '@/database/queries/channel';
import { switchToChannelById } from './channel_switch';
import { alertNoThread, fetchAndSwitchToThread } from './thread_switch';

/**
 * Opens the channel or thread of a draft, or tells that it is gone. A thread is also fetched, since opening it marks
 * its replies as read.
 */
export const openDraft = (serverUrl: string, { channelId, rootId }: Pick<DraftModel, 'channelId' | 'rootId'>) =>
  attemptLocally('error on openDraft', serverUrl, async ({ database }) => {
    const channel = await getChannelById(database, channelId);
    if (!channel) await alertNoThread(database);
    else if (rootId) return fetchAndSwitchToThread(serverUrl, rootId);
    else return switchToChannelById(serverUrl, channelId, { teamId: channel.teamId });
    return {};
  });
