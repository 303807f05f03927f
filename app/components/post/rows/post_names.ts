import { sentenceOf } from '@/components/post/system/sentences';
import type { PostModel } from '@/database/models/post';
import { type Names, namesIn } from '@/utils/markdown/names';

const known = new WeakMap<PostModel, { texts: string[]; names: Names }>();

/** Whom and what the texts of a post name: its message, its cards and its notes. They are parsed when they change. */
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

/** No card shows a text that lies deeper. */
const DEPTH = 6;

/** Whatever shape the value has. */
function textsWithin(value: unknown, depth = DEPTH): string[] {
  if (typeof value === 'string') return [value];
  if (typeof value !== 'object' || value === null || !depth) return [];
  return Object.values(value).flatMap((inner) => textsWithin(inner, depth - 1));
}
