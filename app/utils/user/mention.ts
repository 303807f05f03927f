import { General } from '@/constants';
import { MENTIONS_REGEX, SPECIAL_MENTIONS_REGEX } from '@/constants/autocomplete';
import type { ApiPost } from '@/types/post';
import { toSmallLetters } from '@/utils/text/latinise';

type Mentioning = Pick<ApiPost, 'message' | 'props'>;

/** Whether the text contains "@channel", "@all" or "@here". */
export const hasSpecialMentions = (text: string): boolean => text.search(SPECIAL_MENTIONS_REGEX) >= 0;

/** The usernames, in lower case, that the posts and their attachments mention, except those in `known`. */
export function getNeededAtMentionedUsernames(
  known: ReadonlySet<string>,
  posts: readonly Mentioning[],
  currentUsername?: string,
): Set<string> {
  const names = new Set<string>();
  for (const text of posts.flatMap(textsOf)) {
    for (const [, name = ''] of text.matchAll(MENTIONS_REGEX)) names.add(toSmallLetters(name));
  }
  for (const name of names) {
    if (known.has(name) || name === currentUsername || General.SPECIAL_MENTIONS.has(name)) names.delete(name);
  }
  return names;
}

function textsOf({ message, props }: Mentioning): string[] {
  const attachments: unknown[] = Array.isArray(props?.attachments) ? props.attachments : [];
  const texts = attachments.filter(isAttachment).flatMap(({ pretext, text }) => [pretext, text]);
  return [message, ...texts].filter((text) => typeof text === 'string');
}

const isAttachment = (value: unknown): value is { pretext?: unknown; text?: unknown } =>
  typeof value === 'object' && value !== null;
