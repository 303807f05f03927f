/*
 * Works out which members of a channel a new post alerts. mentionedIn first gathers what the
 * message names as a whole, then goes through the channel's members once and tests each against
 * names, groups, own keywords, thread wishes and channel-wide calls. People outside the channel
 * can't end up in the result, and neither can the author. addPost stores the set with the post and
 * hands it on to the counts, the live event, the thread and the push.
 */
import { collapsesThreads } from '@server/channel/read_state';
import type { Chat } from '@server/chat';
import { may } from '@server/role/roles';
import { smallLetters } from '@server/small_letters';
import type { Store } from '@server/store';
import { Permissions } from '@/constants/permissions';
import { PostTypes } from '@/constants/post';
import type { ApiChannel } from '@/types/channel';
import type { ApiPost } from '@/types/post';
import type { ApiUser } from '@/types/user';
import { WORD_LETTER } from './words';

const EVERYBODY = ['all', 'channel', 'here'];

/** Everybody whom a post mentions: by name, group, keyword or "@channel", in their own thread or in a conversation. */
export function mentionedIn(chat: Chat, channel: ApiChannel, post: ApiPost): ReadonlySet<string> {
  const { store } = chat;
  const system = post.type.startsWith(PostTypes.SYSTEM_MESSAGE_PREFIX);
  if (system && post.type !== PostTypes.SYSTEM_AUTO_RESPONDER) return new Set();
  const names = atNames(post.message);
  const groupMembers = membersOfGroups(store, names);
  const everybody = EVERYBODY.filter((name) => names.has(name));
  // The right is asked for only when such a name occurs. Without it the channel-wide call has no
  // effect, but names and keywords still count.
  const mayCallAll =
    everybody.length > 0 && may(chat, post.user_id, { permission: Permissions.USE_CHANNEL_MENTIONS, channel });
  const conversation = channel.type === 'D' || channel.type === 'G';

  const mentioned = new Set<string>();
  for (const [userId, member] of store.channelMembers.ofLeft(channel.id)) {
    const user = store.users.get(userId);
    if (!user || userId === post.user_id) continue;
    const called =
      conversation ||
      names.has(user.username) ||
      groupMembers.has(userId) ||
      hasOwnWord(user, post.message) ||
      answersOwnThread(store, user, post) ||
      (mayCallAll &&
        user.notify_props?.channel !== 'false' &&
        member.notify_props.ignore_channel_mentions !== 'on' &&
        (everybody.some((name) => name !== 'here') || chat.hub.isPresent(userId)));
    if (called) mentioned.add(userId);
  }
  return mentioned;
}

/** The names after an "@". One that ends in a full stop is listed with it and without it. */
function atNames(message: string) {
  const names = new Set<string>();
  // The lookbehind keeps "ann@quay" from calling somebody named "quay".
  for (const [, name = ''] of smallLetters(message).matchAll(/(?<![\w@])@([a-z0-9._-]+)/g)) {
    names.add(name).add(name.replace(/[._-]+$/, ''));
  }
  return names;
}

function membersOfGroups(store: Store, names: Set<string>) {
  const groups = [...store.groups.values()].filter((group) => names.has(group.name) && group.allow_reference);
  return new Set(groups.flatMap(({ id }) => [...store.groupMembers.ofLeft(id).keys()]));
}

function hasOwnWord({ notify_props, first_name }: ApiUser, message: string) {
  const words = (notify_props?.mention_keys ?? '').split(',').map((word) => word.trim());
  // An empty key would be found in every message, so it is passed over.
  if (words.some((word) => word && includesWord(smallLetters(message), smallLetters(word)))) return true;
  // Unlike the keywords, the first name must match in its capital letters too.
  return notify_props?.first_name === 'true' && first_name !== '' && includesWord(message, first_name);
}

/**
 * Without the g flag, test keeps no position between calls, so one object can be shared.
 */
const IS_WORD_LETTER = new RegExp(WORD_LETTER, 'v');

function includesWord(text: string, word: string): boolean {
  const at = text.indexOf(word);
  if (at < 0) return false;
  const isLetter = (letter = '') => IS_WORD_LETTER.test(letter);
  const whole = !isLetter(text[at - 1]) && !isLetter(text[at + word.length]);
  // A hit inside a longer word doesn't end the search: in "cart art", "art" is first found within
  // "cart", then again as a word of its own.
  return whole || includesWord(text.slice(at + 1), word);
}

/** Without collapsed threads, people can choose to be mentioned by replies in threads where they have written. */
function answersOwnThread(store: Store, { id, notify_props }: ApiUser, { root_id }: ApiPost) {
  const wish = notify_props?.comments;
  if (!root_id || (wish !== 'any' && wish !== 'root') || collapsesThreads(store, id)) return false;
  if (store.posts.get(root_id)?.user_id === id) return true;
  // With 'root', only threads that the person began count; 'any' adds those where they replied.
  return wish === 'any' && store.posts.repliesTo(root_id).some(({ user_id }) => user_id === id);
}
