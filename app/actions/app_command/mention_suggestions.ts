import type { IntlShape } from 'react-intl';
import { searchChannels } from '@/actions/remote/load_channels';
import { searchUsers } from '@/actions/remote/user_list';
import { COMMAND_SUGGESTION_CHANNEL, COMMAND_SUGGESTION_USER } from '@/constants/apps';
import type { ApiChannel } from '@/types/channel';
import type { ApiUserAutocomplete } from '@/types/user';
import type { CommandPlace } from './command_place';
import { RowTexts } from './messages';
import { type CommandSuggestion, row } from './suggestion_rows';

/** Suggests users whose name begins like the text. */
export async function getUserFieldSuggestions(place: CommandPlace, typed: string) {
  const { serverUrl, intl, teamID: teamId, channelID: channelId } = place;
  const { users } = await searchUsers(serverUrl, typed.trim().replace(/^@/, ''), { teamId, channelId });
  return getUserSuggestions(intl, users);
}

/** Suggests the users that were found, members of the channel first. */
export function getUserSuggestions(intl: IntlShape, found?: ApiUserAutocomplete): CommandSuggestion[] {
  const users = [...(found?.users ?? []), ...(found?.out_of_channel ?? [])];
  if (!users.length) return [row({ Description: intl.formatMessage(RowTexts.NO_USER) })];
  return users.map((item) => ({ ...row({ Complete: `@${item.username}` }), type: COMMAND_SUGGESTION_USER, item }));
}

/** Suggests the team's channels whose name begins like the text. */
export async function getChannelFieldSuggestions(place: CommandPlace, typed: string) {
  const { serverUrl, intl, teamID: teamId } = place;
  return getChannelSuggestions(
    intl,
    (await searchChannels(serverUrl, typed.trim().replace(/^~/, ''), { teamId })).channels,
  );
}

/** Suggests the channels that were found. */
export function getChannelSuggestions(intl: IntlShape, channels?: ApiChannel[]): CommandSuggestion[] {
  if (!channels?.length) return [row({ Description: intl.formatMessage(RowTexts.NO_CHANNEL) })];
  return channels.map((item) => ({ ...row({ Complete: `~${item.name}` }), type: COMMAND_SUGGESTION_CHANNEL, item }));
}

/**
 * Suggests users or channels when the text ends in a mention; otherwise resolves to undefined. Completions leave a
 * quoted text open, so that the user can go on typing.
 */
export async function inTextMentionSuggestions(place: CommandPlace, text: string, delimiter = '') {
  const head = text.slice(0, text.lastIndexOf(' ') + 1);
  const word = text.slice(head.length);
  if (!/^(@|~(?!~))/.test(word)) return undefined;
  const rows = await (word.startsWith('@') ? getUserFieldSuggestions : getChannelFieldSuggestions)(place, word);
  return rows.map((found) => ({ ...found, Complete: delimiter + head + found.Complete }));
}
