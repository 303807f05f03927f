import { General } from '@/constants';
import type { ApiChannel } from '@/types/channel';
import { isDMorGM } from '@/utils/channel/channel';

/** What the user changed. The other fields follow the store. */
export interface Edits {
  displayName?: string;
  header?: string;
  purpose?: string;
  type?: 'O' | 'P';
}

export interface Stored {
  channel?: { type: ApiChannel['type']; displayName: string };
  /** May be missing where the channel is stored. */
  channelInfo?: { header: string; purpose: string };
}

export const valuesOf = ({ channel, channelInfo }: Stored, edits: Edits) => ({
  displayName: edits.displayName ?? channel?.displayName ?? '',
  header: edits.header ?? channelInfo?.header ?? '',
  purpose: edits.purpose ?? channelInfo?.purpose ?? '',
  type: edits.type ?? General.OPEN_CHANNEL,
});

/** Whether there is something to save, in a channel that has a name. */
export function canSave(stored: Stored, edits: Edits): boolean {
  const { channel, channelInfo } = stored;
  if (!channel) return Boolean(edits.displayName);
  const { displayName, header, purpose } = edits;
  const isChanged =
    differs(displayName, channel.displayName) ||
    differs(header, channelInfo?.header) ||
    differs(purpose, channelInfo?.purpose);
  return isChanged && (isDMorGM(channel) || Boolean(valuesOf(stored, edits).displayName));
}

const differs = (edit: string | undefined, stored: string | undefined) => edit !== undefined && edit !== stored;

/** The newest value of each field, so that nothing that others changed meanwhile is undone. What isn't known stays out. */
export function patchFor({ channel, channelInfo }: Stored, edits: Edits): Partial<ApiChannel> {
  const header = edits.header ?? channelInfo?.header;
  if (!channel || isDMorGM(channel)) return { header };
  return {
    display_name: edits.displayName ?? channel.displayName,
    header,
    purpose: edits.purpose ?? channelInfo?.purpose,
  };
}
