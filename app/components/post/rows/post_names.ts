import { sentenceOf } from '@/components/post/system/sentences';
import type { PostModel } from '@/database/models/post';
import { type Names, namesIn } from '@/utils/markdown/names';

const known = new WeakMap<PostModel, { texts: string[]; names: Names }>();

/**
 * Returns whom and what the texts of a post mention: its message, its cards, and its system message. They are only
 * parsed again when they have changed.
 */
export function namesInPost(post: PostModel, authorName?: string): Names {
  const texts = textsOf(post, authorName);
  const last = known.get(post);
  if (last?.texts.length === texts.length && texts.every((text, index) => text === last.texts[index]))
    return last.names;
  const names = namesIn(texts);
  known.set(post, { texts, names });
  return names;
}

const textsOf = (post: PostModel, authorName?: string) => [
  post.message,
  ...textsWithin(post.props?.attachments),
  ...textsWithin(post.props?.app_bindings),
  ...textsWithin(post.props?.add_channel_member).map((username) => `@${username}`),
  ...Object.values(sentenceOf(post, authorName, { hideGuestTags: false })?.values ?? {}),
];

/** The texts that a card shows aren't nested deeper than this. */
const DEPTH = 6;

/** Returns all texts in a value of any type. */
function textsWithin(value: unknown, depth = DEPTH): string[] {
  if (typeof value === 'string') return [value];
  if (typeof value !== 'object' || value === null || !depth) return [];
  return Object.values(value).flatMap((inner) => textsWithin(inner, depth - 1));
}
