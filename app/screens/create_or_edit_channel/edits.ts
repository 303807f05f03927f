import { General } from '@/constants';
import type { ApiChannel } from '@/types/channel';
import { isDMorGM } from '@/utils/channel/channel';
import { readTexts } from '@/utils/values';

/** The fields that the user has changed. The others show what is stored, also when that changes. */
export type Edits = {
  displayName?: string;
  header?: string;
  purpose?: string;
  type?: 'O' | 'P';
};

export interface Stored {
  channel?: { type: ApiChannel['type']; displayName: string };
  /** May be undefined although the channel itself is stored. */
  channelInfo?: { header: string; purpose: string };
}

/** Reads edits that were kept as JSON. */
export function readEdits(kept: unknown): Edits {
  const { type, ...texts } = readTexts(kept) ?? {};
  return type === General.OPEN_CHANNEL || type === General.PRIVATE_CHANNEL ? { ...texts, type } : texts;
}

export const valuesOf = ({ channel, channelInfo }: Stored, edits: Edits) => ({
  displayName: edits.displayName ?? channel?.displayName ?? '',
  header: edits.header ?? channelInfo?.header ?? '',
  purpose: edits.purpose ?? channelInfo?.purpose ?? '',
  type: edits.type ?? General.OPEN_CHANNEL,
});

/** Whether the user has changed anything, and the channel has a name. */
export function canSave(stored: Stored, edits: Edits): boolean {
  const { channel, channelInfo } = stored;
  if (!channel) return Boolean(edits.displayName?.trim());
  const { displayName, header, purpose } = edits;
  const isChanged =
    differs(displayName, channel.displayName) ||
    differs(header, channelInfo?.header) ||
    differs(purpose, channelInfo?.purpose);
  return isChanged && (isDMorGM(channel) || Boolean(valuesOf(stored, edits).displayName.trim()));
}

const differs = (edit: string | undefined, stored: string | undefined) => edit !== undefined && edit !== stored;

/** The newest value of each known field, so that saving doesn't undo what others have changed meanwhile. */
export function patchFor({ channel, channelInfo }: Stored, edits: Edits): Partial<ApiChannel> {
  const header = edits.header ?? channelInfo?.header;
  if (!channel || isDMorGM(channel)) return { header };
  return {
    display_name: edits.displayName ?? channel.displayName,
    header,
    purpose: edits.purpose ?? channelInfo?.purpose,
  };
}
