import type { UserModel } from '@/database/models/user';
import type { UserNotifyProps } from '@/types/user';
import { getNotificationProps } from '@/utils/user/user';

/** What counts as a mention of the user, and which replies notify. */
export interface MentionProps {
  /** The keywords without the username, for which there is `usernameMention`. */
  mentionKeywords: readonly string[];
  usernameMention: boolean;
  channel: boolean;
  first_name: boolean;
  comments: string;
}

export function getMentionProps(user?: Pick<UserModel, 'notifyProps' | 'firstName' | 'username'>): MentionProps {
  const { mention_keys = '', channel, first_name, comments = '' } = getNotificationProps(user);
  const keys = mention_keys.split(',').filter(Boolean);
  return {
    mentionKeywords: keys.filter((key) => key !== user?.username),
    usernameMention: keys.some((key) => key === user?.username),
    channel: channel === 'true',
    first_name: first_name === 'true',
    comments,
  };
}

/** Gives only the settings that differ from `last`, since another device may have changed the others. */
export function changedNotifyProps(mentions: MentionProps, last: MentionProps, username = ''): UserNotifyProps {
  const stored = new Map(Object.entries(toNotifyProps(last, username)));
  return Object.fromEntries(
    Object.entries(toNotifyProps(mentions, username)).filter(([name, value]) => stored.get(name) !== value),
  );
}

function toNotifyProps(mentions: MentionProps, username: string) {
  const { mentionKeywords, usernameMention, channel, first_name, comments } = mentions;
  const keys = usernameMention ? [username, ...mentionKeywords] : mentionKeywords;
  return { channel: String(channel), comments, first_name: String(first_name), mention_keys: keys.join(',') };
}

/** Persian, Arabic, Japanese and Chinese keyboards have commas of their own. */
export const COMMA = /[,،、，]/;

/** Adds the keywords in a typed text, which are separated by commas. Blanks in them are removed. */
export function getUniqueKeywordsFromInput(text: string, keywords: readonly string[]): string[] {
  const typed = new Set(text.split(COMMA).map((piece) => piece.trim().replaceAll(' ', '')));
  return [...keywords, ...[...typed].filter((keyword) => keyword && !keywords.includes(keyword))];
}
