import { searchChannels } from '@/actions/remote/load_channels';
import { searchUsers } from '@/actions/remote/user_list';
import { COMMAND_SUGGESTION_CHANNEL, COMMAND_SUGGESTION_USER } from '@/constants/apps';
import type { CommandPlace } from './command_place';
import { RowTexts } from './messages';
import { type CommandSuggestion, row } from './suggestion_rows';

/** Suggests users, members of the channel first. */
export async function getUserSuggestions(place: CommandPlace, typed: string): Promise<CommandSuggestion[]> {
  const { serverUrl, intl, teamId, channelId } = place;
  const { users: found } = await searchUsers(serverUrl, typed.trim().replace(/^@/, ''), { teamId, channelId });
  const users = [...(found?.users ?? []), ...(found?.out_of_channel ?? [])];
  if (!users.length) return [row({ Description: intl.formatMessage(RowTexts.NO_USER) })];
  return users.map((item) => ({ ...row({ Complete: `@${item.username}` }), type: COMMAND_SUGGESTION_USER, item }));
}

export async function getChannelSuggestions(place: CommandPlace, typed: string): Promise<CommandSuggestion[]> {
  const { channels } = await searchChannels(place.serverUrl, typed.trim().replace(/^~/, ''), { teamId: place.teamId });
  if (!channels?.length) return [row({ Description: place.intl.formatMessage(RowTexts.NO_CHANNEL) })];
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
  const rows = await (word.startsWith('@') ? getUserSuggestions : getChannelSuggestions)(place, word);
  return rows.map((found) => ({ ...found, Complete: delimiter + head + found.Complete }));
}
