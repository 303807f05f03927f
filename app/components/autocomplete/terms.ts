/** Finds the word that is being typed before the caret, and completes it when a suggestion is chosen. */
import {
  AT_MENTION_REGEX,
  AT_MENTION_SEARCH_REGEX,
  CHANNEL_MENTION_REGEX,
  CHANNEL_MENTION_SEARCH_REGEX,
  EMOJI_NAME_REGEX,
} from '@/constants/autocomplete';
import { toSmallLetters } from '@/utils/text/latinise';

// Terms are in lower case. A term is "" right after the "@", "~" or ":", and undefined if there is no such sign.

export function getMatchTermForAtMention(head: string, { isSearch }: { isSearch: boolean }): string | undefined {
  const text = toSmallLetters(head).replace(/^(from[:：] ?)[@＠]/, '$1');
  return isSearch ? AT_MENTION_SEARCH_REGEX.exec(text)?.[1] : AT_MENTION_REGEX.exec(text)?.[2];
}

export function getMatchTermForChannelMention(head: string, { isSearch }: { isSearch: boolean }): string | undefined {
  const text = toSmallLetters(head);
  if (isSearch) return CHANNEL_MENTION_SEARCH_REGEX.exec(text)?.[1];
  const match = CHANNEL_MENTION_REGEX.exec(text);
  const isStrikeThrough = match && text[match.index - 1] === '~';
  return isStrikeThrough ? undefined : match?.[2];
}

export const getMatchTermForEmoji = (head: string): string | undefined =>
  EMOJI_NAME_REGEX.exec(toSmallLetters(head))?.[1];

export const completeAtMention = (head: string, name: string, { isSearch }: { isSearch: boolean }) =>
  isSearch ? complete(head, AT_MENTION_SEARCH_REGEX, `from: ${name}`) : complete(head, AT_MENTION_REGEX, `@${name}`);

export function completeChannelMention(head: string, name: string, { isSearch }: { isSearch: boolean }) {
  if (!isSearch) return complete(head, CHANNEL_MENTION_REGEX, `~${name}`);
  return complete(head, CHANNEL_MENTION_SEARCH_REGEX, `${head.includes('in:') ? 'in:' : 'channel:'} ${name}`);
}

export const completeEmoji = (head: string, emoji: string) => complete(head, EMOJI_NAME_REGEX, emoji);

/** Passes a function to `replace`, because in a string "$" would have a special meaning. */
const complete = (head: string, typed: RegExp, word: string) => head.replace(typed, () => `${word} `);
