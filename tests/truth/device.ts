/** A device in somebody's hand: the app without screens, and what its store holds. */

import { seededRandom } from '@server/seed/random';
import { toggleFavoriteChannel } from '@/actions/remote/category';
import { deletePost, editPost, markPostAsUnread, togglePinPost } from '@/actions/remote/change_post';
import { archiveChannel, patchChannel, toggleMuteChannel, unarchiveChannel } from '@/actions/remote/channel';
import { joinChannel, leaveChannel } from '@/actions/remote/channel_membership';
import { markChannelAsRead } from '@/actions/remote/channel_switch';
import { fetchChannels } from '@/actions/remote/load_channels';
import { fetchPostsForChannel, fetchPostThread } from '@/actions/remote/post';
import { deleteSavedPost, savePostPreference } from '@/actions/remote/preference';
import { toggleReaction } from '@/actions/remote/reaction';
import { createPost, retryFailedPost } from '@/actions/remote/send_post';
import { login } from '@/actions/remote/session';
import {
  markThreadAsRead,
  markThreadAsUnread,
  updateTeamThreadsAsRead,
  updateThreadFollowing,
} from '@/actions/remote/thread';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { PostModel } from '@/database/models/post';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import type { Picture, Stretch } from './picture';

/** Gives a number from 0 to below 1. */
type Chance = () => number;

interface Hand {
  url: string;
  chance: Chance;
  /** One of the rows that the statement selects, by its first column. */
  pick(sql: string, ...args: string[]): Promise<string | undefined>;
}

type Deed = (hand: Hand) => Promise<unknown>;

const LIVE_CHANNEL = 'select m.id from MyChannel m join Channel c using (id) where c.delete_at = 0';
const LIVE_POST = "select id from Post where delete_at = 0 and id <> pending_post_id and type = ''";
const OWN_POST = `${LIVE_POST} and user_id = (select json_extract(value, '$') from System where id = 'currentUserId')`;
const FOLLOWED = 'select id from Thread where is_following and reply_count > 0';

const withOne =
  (sql: string, work: (hand: Hand, id: string) => Promise<unknown>): Deed =>
  async (hand) => {
    const id = await hand.pick(sql);
    return id && work(hand, id);
  };

const DEEDS: Record<string, Deed> = {
  post: withOne(LIVE_CHANNEL, ({ url, chance }, channel_id) =>
    createPost(url, { channel_id, message: sentence(chance) }),
  ),
  reply: withOne(`${LIVE_POST} and root_id = ''`, async ({ url, chance, pick }, root_id) => {
    const channel_id = await pick('select channel_id from Post where id = ?', root_id);
    return channel_id && createPost(url, { channel_id, root_id, message: sentence(chance) });
  }),
  edit: withOne(OWN_POST, ({ url, chance }, id) => editPost(url, id, sentence(chance))),
  delete: withOne(OWN_POST, ({ url }, id) => deletePost(url, { id, type: '' })),
  react: withOne(LIVE_POST, ({ url, chance }, id) => toggleReaction(url, id, chance() < 0.5 ? 'smile' : '+1')),
  pin: withOne(LIVE_POST, ({ url }, id) => togglePinPost(url, id)),
  save: withOne(LIVE_POST, async ({ url, pick }, id) =>
    (await pick("select id from Preference where category = 'flagged_post' and name = ?", id))
      ? deleteSavedPost(url, id)
      : savePostPreference(url, id),
  ),
  join: withOne('select id from MyTeam', async ({ url, chance }, teamId) => {
    const { channels = [] } = await fetchChannels(url, teamId);
    const channel = channels[Math.floor(chance() * channels.length)];
    return channel && joinChannel(url, teamId, channel.id);
  }),
  leave: withOne(`${LIVE_CHANNEL} and c.type in ('O', 'P')`, ({ url }, id) => leaveChannel(url, id)),
  look: withOne(LIVE_CHANNEL, ({ url }, id) => fetchPostsForChannel(url, id)),
  read: withOne(LIVE_CHANNEL, async ({ url }, id) => {
    await fetchPostsForChannel(url, id);
    return markChannelAsRead(url, id, true);
  }),
  readLater: withOne(LIVE_POST, ({ url }, id) => markPostAsUnread(url, id)),
  mute: withOne(LIVE_CHANNEL, ({ url }, id) => toggleMuteChannel(url, id)),
  favorite: withOne(LIVE_CHANNEL, ({ url }, id) => toggleFavoriteChannel(url, id)),
  rename: withOne(`${LIVE_CHANNEL} and c.type in ('O', 'P')`, ({ url, chance }, id) =>
    patchChannel(url, id, { display_name: sentence(chance), header: sentence(chance) }),
  ),
  archive: withOne(`${LIVE_CHANNEL} and c.type in ('O', 'P')`, ({ url }, id) => archiveChannel(url, id)),
  restore: withOne('select id from Channel where delete_at > 0', ({ url }, id) => unarchiveChannel(url, id)),
  follow: withOne('select id from Thread where reply_count > 0', async ({ url, pick }, id) => {
    const isFollowing = await pick('select id from Thread where is_following and id = ?', id);
    return updateThreadFollowing(url, undefined, id, !isFollowing, false);
  }),
  openThread: withOne(FOLLOWED, async ({ url }, id) => {
    await fetchPostThread(url, id);
    return markThreadAsRead(url, undefined, id);
  }),
  unreadThread: withOne(FOLLOWED, async ({ url, pick }, id) => {
    const reply = await pick('select id from Post where root_id = ? and id <> pending_post_id', id);
    return reply && markThreadAsUnread(url, undefined, id, reply);
  }),
  goAway: async () => WebsocketManagerSingleton.closeAll(),
  readThreads: async ({ url, pick }) => {
    const teamId = await pick('select id from MyTeam');
    return teamId && updateTeamThreadsAsRead(url, teamId);
  },
};

const HABITS = [...Object.entries(DEEDS), ...Array<[string, Deed]>(5).fill(['comeBack', () => comeBack()])];

const sentence = (chance: Chance) => `${chance() < 0.2 ? '@all ' : ''}Message ${Math.floor(chance() * 1e6)}`;

const storeOf = (url: string) => DatabaseManagerSingleton.getServerDatabaseAndOperator(url).database;

const readRows = async (url: string, sql: string, args: string[] = []) =>
  (await storeOf(url).select(sql, args)).map((row) => Object.values(row).join(' '));

export async function signIn(url: string, loginId: string): Promise<void> {
  await NetworkManagerSingleton.createClient(url);
  const config = { DiagnosticId: 'harbour' };
  const { error } = await login(url, { loginId, password: 'secret', config, serverDisplayName: 'Harbour' });
  if (error) throw error;
}

/** Does the deed of that number, from 0 to below 1. Gives its name, what it was about, and why it failed. */
export async function act(url: string, number: number): Promise<string> {
  const chance = seededRandom(number * 2 ** 32);
  const choose = <Entry>(list: readonly Entry[]) => list[Math.floor(chance() * list.length)];
  const trace: string[] = [];
  const pick: Hand['pick'] = async (sql, ...args) => {
    const row = choose(await readRows(url, `${sql} order by 1`, args));
    trace.push(row ?? '-');
    return row;
  };
  const [name, deed] = choose(HABITS) ?? ['', comeBack];
  const result = await deed({ url, chance, pick });
  return [name, ...trace, Object(result).error ?? ''].join(' ');
}

/** The device has a connection again. */
export const comeBack = () => WebsocketManagerSingleton.openAll('WebSocket Reconnect');

/** Tries again what couldn't be sent, and opens every channel and thread, without reading them. */
export async function lookThrough(url: string) {
  const database = storeOf(url);
  const posts = await database.get<PostModel>('Post').query().fetch();
  for (const post of posts) if (post.id === post.pendingPostId) await retryFailedPost(url, post);
  for (const id of await readRows(url, LIVE_CHANNEL)) await fetchPostsForChannel(url, id);
  for (const id of await readRows(url, FOLLOWED)) await fetchPostThread(url, id);
}

/** What the store holds of everything that the server knows better. */
export async function readPicture(url: string): Promise<Picture> {
  const read = (sql: string) => readRows(url, sql);
  const isCollapsed = await getIsCRTEnabled(storeOf(url));
  return {
    teams: await read('select t.name from MyTeam join Team t using (id) order by 1'),
    channels: await read(`
      select c.name, case when c.type in ('O', 'P') then c.display_name else '' end || ' |', c.type, i.header || ' |',
        cast(case when m.is_unread then m.message_count else 0 end as int) || ' unread',
        cast(m.mentions_count as int) || ' mentions',
        json_extract(s.notify_props, '$.mark_unread')
      from MyChannel m join Channel c using (id) join ChannelInfo i using (id) join MyChannelSettings s using (id)
      where c.delete_at = 0 order by c.name`),
    categories: await read(`
      select t.name, k.type, k.display_name || ':', coalesce(
        (select group_concat(name, ' ') from (
          select c.name from CategoryChannel p join Channel c on c.id = p.channel_id
          where p.category_id = k.id and c.delete_at = 0 order by p.sort_order)), '')
      from Category k join Team t on t.id = k.team_id order by t.name, k.sort_order`),
    preferences: await read('select category, name, value from Preference order by 1, 2'),
    threads: isCollapsed
      ? await read(`
          select t.id, cast(t.reply_count as int) || ' replies', cast(t.unread_replies as int) || ' unread', cast(t.unread_mentions as int) || ' mentions'
          from Thread t join Post p using (id) join Channel c on c.id = p.channel_id
          where t.is_following and t.reply_count > 0 and c.delete_at = 0 order by t.id`)
      : [],
  };
}

/**
 * Each stretch of time of which a channel's posts are all stored, and the answers in each followed thread; without the
 * messages that the server hasn't taken.
 */
export async function readStretches(url: string): Promise<Stretch[]> {
  const isCollapsed = await getIsCRTEnabled(storeOf(url));
  const posts = (from: string, and: string) => `
    select ${from} p.channel_id || ' ' || p.id || ' ' || p.message || ' ' || p.is_pinned || coalesce(
      (select group_concat(name, '') from (
        select ' ' || emoji_name || ' ' || user_id as name from Reaction where post_id = p.id order by 1)), '') as post
    ${and} order by p.create_at`;
  const shown = await storeOf(url).select<{ channelId: string; earliest: number; latest: number; post: string | null }>(
    posts(
      'w.channel_id as channelId, w.earliest, w.latest,',
      `from PostsInChannel w join Channel c on c.id = w.channel_id left join Post p on p.channel_id = w.channel_id
       and p.create_at between w.earliest and w.latest and p.delete_at = 0 and p.id <> p.pending_post_id ${isCollapsed ? "and p.root_id = ''" : ''}
       where c.delete_at = 0`,
    ),
  );
  const answers = await storeOf(url).select<{ rootId: string; post: string }>(
    posts(
      'p.root_id as rootId,',
      `from Post p where p.delete_at = 0 and p.id <> p.pending_post_id and p.root_id in (${FOLLOWED})`,
    ),
  );
  const stretches = new Map<string, Stretch>();
  for (const { post, ...place } of [...shown, ...answers]) {
    const key = JSON.stringify(place);
    const stretch = stretches.get(key) ?? { ...place, posts: [] };
    stretches.set(key, { ...stretch, posts: post ? [...stretch.posts, post] : [] });
  }
  return [...stretches.values()];
}
