import { isRecordOf } from '@/utils/values';

export interface MentionedChannel {
  display_name: string;
  id?: string;
  name?: string;
  team_name?: string;
}

/** The channels that a post mentions, by their names. The server sends them, so they may be missing in the database. */
export type ChannelMentions = Readonly<Record<string, MentionedChannel>>;

export const isChannelMentions = (value: unknown): value is ChannelMentions => isRecordOf(value, isMentionedChannel);

function isMentionedChannel(value: unknown): value is MentionedChannel {
  if (typeof value !== 'object' || value === null) return false;
  const { display_name, id, name, team_name }: Partial<Record<keyof MentionedChannel, unknown>> = value;
  const isText = (text: unknown) => typeof text === 'string';
  return isText(display_name) && [id, name, team_name].every((text) => text === undefined || isText(text));
}
