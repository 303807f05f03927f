/*
 * Searches posts and files in the channels that the user belongs to. readQuery splits the typed
 * terms into wanted words, unwanted words and filters, and searchedChannels picks the channels.
 * After that, passes judges author and date, and matchesIn judges the text, which is a post's
 * message or a file's name. Terms and text both go through smallLetters, so they are compared
 * without regard to case.
 */
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { smallLetters } from '@server/small_letters';
import type { Store } from '@server/store';
import type { ApiChannel } from '@/types/channel';
import type { ApiFileSearch } from '@/types/file';
import type { ApiPost, ApiPostList } from '@/types/post';
import { list } from './post_lists';
import { WORD_LETTER } from './words';

const DAY = 24 * 60 * 60_000;

/**
 * The routes without a team search all of the user's teams.
 */
export const searchRoutes = routes({
  'POST /posts/search': (call) => searchPosts(call, ''),
  'POST /teams/:team/posts/search': (call) => searchPosts(call, call.part('team')),
  'POST /files/search': (call) => searchFiles(call, ''),
  'POST /teams/:team/files/search': (call) => searchFiles(call, call.part('team')),
});

/** What was typed, taken apart: "from:ann in:town-square "low tide" -rain". */
interface Query {
  words: string[];
  without: string[];
  /**
   * Values by the word before the colon; a filter typed twice keeps both values.
   */
  filters: Record<string, string[]>;
  /**
   * Whether one of the words is enough, instead of all of them.
   */
  any: boolean;
}

function readQuery({ body }: Call): Query {
  const query: Query = { words: [], without: [], filters: {}, any: body.flag('is_or_search') };
  for (const [, minus, filter, quoted, word = ''] of smallLetters(body.text('terms')).matchAll(
    /(-?)(?:(from|in|channel|ext|on|before|after):\s*)?(?:"([^"]*)"|([^\s"]+))/g,
  )) {
    const text = quoted ?? word;
    if (filter) query.filters[filter] = [...(query.filters[filter] ?? []), text.replace(/^[@~]/, '')];
    else if (minus) query.without.push(text);
    else query.words.push(text);
  }
  return query;
}

function searchPosts(call: Call, teamId: string): ApiPostList {
  const query = readQuery(call);
  const matches: Record<string, string[]> = {};
  const found: ApiPost[] = [];
  for (const channel of searchedChannels(call, teamId, query)) {
    for (const post of call.store.posts.inChannel(channel.id)) {
      if (post.delete_at || post.type.startsWith('system_') || !passes(call, post, query.filters)) continue;
      const words = matchesIn(smallLetters(post.message), query);
      // An empty array counts as a match: a query made only of filters has no words to find. Only
      // undefined turns the post down.
      if (!words) continue;
      found.push(post);
      matches[post.id] = words;
    }
  }
  // The posts were gathered channel by channel, so they must be sorted before a page is cut.
  found.sort((a, b) => b.create_at - a.create_at);
  const size = call.body.number('per_page', 60);
  const from = call.body.number('page') * size;
  // The page limits the posts, while matches covers everything found.
  return { ...list(call, found.slice(from, from + size)), matches };
}

function searchFiles(call: Call, teamId: string): ApiFileSearch {
  const query = readQuery(call);
  const channels = new Set(searchedChannels(call, teamId, query).map(({ id }) => id));
  // A file gets its post_id when addPost attaches it, so files not yet posted are left out.
  const found = Array.from(call.store.files.values(), ({ info }) => info)
    .filter(({ channel_id, post_id, delete_at }) => post_id && !delete_at && channels.has(channel_id))
    .filter(({ extension }) => query.filters.ext?.includes(extension) ?? true)
    .filter(({ post_id = '' }) => {
      // Author and date are those of the post that carries the file.
      const post = call.store.posts.get(post_id);
      return post !== undefined && passes(call, post, query.filters);
    })
    .filter(({ name }) => matchesIn(smallLetters(name), query) !== undefined)
    .sort((a, b) => (b.create_at ?? 0) - (a.create_at ?? 0));
  return { order: found.map(({ id }) => id), file_infos: Object.fromEntries(found.map((info) => [info.id, info])) };
}

/** The user's channels in the team, and their conversations. */
function searchedChannels({ store, user, body }: Call, teamId: string, { filters }: Query): ApiChannel[] {
  const named = [...(filters.in ?? []), ...(filters.channel ?? [])];
  // Starting from the memberships keeps channels that the user hasn't joined out of every search.
  return Array.from(store.channelMembers.ofRight(user.id).keys())
    .flatMap((id) => store.channels.get(id) ?? [])
    .filter(({ team_id }) => !teamId || !team_id || team_id === teamId)
    .filter(({ delete_at }) => !delete_at || body.flag('include_deleted_channels'))
    .filter((channel) => !named.length || named.some((name) => isCalled(store, channel, { name, userId: user.id })));
}

/** Whether a channel is meant by a name. For a direct message, that is the other person's. */
function isCalled(store: Store, channel: ApiChannel, { name, userId }: { name: string; userId: string }) {
  if (channel.name === name || channel.id === name) return true;
  if (channel.type !== 'D') return false;
  // The channel's name joins two user ids with "__". In a chat with oneself neither is left, and
  // the user's own id is taken.
  const [otherId = userId] = channel.name.split('__').filter((id) => id !== userId);
  return store.users.get(otherId)?.username === name;
}

function passes({ store, body }: Call, post: ApiPost, { from, on, before, after }: Query['filters']) {
  if (from && !from.includes(store.users.get(post.user_id)?.username ?? '')) return false;
  // The offset is in seconds: with 7200, a day begins at 22:00 UTC on the evening before. An
  // unreadable date gives NaN, for which all comparisons fail, so nothing is found.
  const start = (date: string) => Date.parse(`${date}T00:00:00Z`) - body.number('time_zone_offset') * 1000;
  return (
    (on ?? []).every((date) => post.create_at >= start(date) && post.create_at < start(date) + DAY) &&
    (before ?? []).every((date) => post.create_at < start(date)) &&
    (after ?? []).every((date) => post.create_at >= start(date) + DAY)
  );
}

/** The words that were found; nothing when the text doesn't match. */
function matchesIn(text: string, { words, without, any }: Query) {
  const has = (word: string) => wordPattern(word).test(text);
  if (without.some(has)) return undefined;
  const found = words.filter(has);
  // With any, one hit is enough, and a query without words passes; otherwise each word must occur.
  return (any ? found.length > 0 || !words.length : found.length === words.length) ? found : undefined;
}

/** "tid*" stands for every word that begins so. */
function wordPattern(word: string) {
  const stem = word.replace(/\*+$/, '');
  // "tide" must not be followed by a letter, but "tid*" may be. Both must begin a word, so neither
  // is found in the middle of one.
  const end = stem === word ? `(?!${WORD_LETTER})` : '';
  // Typed signs are escaped to stand for themselves. Only those with a meaning are, because the v
  // flag rejects a needless escape such as that of a hyphen.
  return new RegExp(`(?<!${WORD_LETTER})${stem.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')}${end}`, 'v');
}
