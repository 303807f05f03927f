/** A device in somebody's hand: the app without screens. */

import { seededRandom } from '@server/seed/random';
import { toggleFavoriteChannel } from '@/actions/remote/category';
import {
  acknowledgePost,
  deletePost,
  editPost,
  markPostAsUnread,
  togglePinPost,
  unacknowledgePost,
} from '@/actions/remote/change_post';
import { archiveChannel, patchChannel, toggleMuteChannel, unarchiveChannel } from '@/actions/remote/channel';
import { joinChannel, leaveChannel } from '@/actions/remote/channel_membership';
import { markChannelAsRead, switchToChannelById } from '@/actions/remote/channel_switch';
import { handleCRTToggled, saveChoiceOfThreads } from '@/actions/remote/crt';
import { makeDirectChannel, makeGroupChannel } from '@/actions/remote/direct_channel';
import { fetchChannels } from '@/actions/remote/load_channels';
import { fetchPostsBefore, fetchPostsForChannel, fetchPostThread } from '@/actions/remote/post';
import { fetchSavedPosts } from '@/actions/remote/post_list';
import { deleteSavedPost, savePostPreference, savePreference } from '@/actions/remote/preference';
import { toggleReaction } from '@/actions/remote/reaction';
import { retryFailedPost } from '@/actions/remote/send_post';
import { login } from '@/actions/remote/session';
import { addCurrentUserToTeam, fetchAllTeams, removeCurrentUserFromTeam } from '@/actions/remote/team';
import { updateThreadFollowing } from '@/actions/remote/thread_following';
import { markThreadAsRead, markThreadAsUnread, updateTeamThreadsAsRead } from '@/actions/remote/thread_reading';
import { wish } from '@/actions/wish/wish';
import type { PostModel } from '@/database/models/post';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getPostById } from '@/database/queries/post';
import { getCurrentUserId } from '@/database/queries/system';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { keepChannelOpen } from './open_channel';
import { keepOutbox, send } from './outbox';
import { BEGUN, FOLLOWED, readRows, storeOf } from './stored';

/** Gives a random number from 0 to below 1. */
type Chance = () => number;

/**
 * What a deed works with. `act` lets `chance` and `pick` draw from one seeded sequence, so the
 * order of the calls within a deed decides what later ones give.
 */
interface Hand {
  url: string;
  chance: Chance;
  /** Gives one of the rows that the statement selects, as text. */
  pick(sql: string, ...args: string[]): Promise<string | undefined>;
}

/**
 * Of the result only an `error` property counts: `act` puts it at the end of its line.
 */
type Deed = (hand: Hand) => Promise<unknown>;

/**
 * Ends within its `where` clause, so that deeds can add conditions such as `and c.type in ('O',
 * 'P')`. The same holds for `LIVE_POST`.
 */
const LIVE_CHANNEL = 'select m.id from MyChannel m join Channel c using (id) where c.delete_at = 0';
/**
 * A post whose id still equals its pending id hasn't been sent, so the server couldn't be asked to
 * change it.
 */
const LIVE_POST = "select id from Post where delete_at = 0 and id <> pending_post_id and type = ''";
/** The newest posts. Everybody changes these, so that changes meet. */
const NEW_POST = `select id from (${LIVE_POST} order by create_at desc limit 8)`;
/**
 * Values in `System` are stored as JSON, so the id has to be extracted before it can be compared.
 */
const OTHER_USER =
  "select id from User where id <> (select json_extract(value, '$') from System where id = 'currentUserId')";
const OWN_POST = `${LIVE_POST} and user_id = (select json_extract(value, '$') from System where id = 'currentUserId')`;

/**
 * Makes a deed about one random row. If the statement selects nothing, the work is left out and
 * the deed still counts as done.
 */
const withOne =
  (sql: string, work: (hand: Hand, id: string) => Promise<unknown>): Deed =>
  async (hand) => {
    const id = await hand.pick(sql);
    return id && work(hand, id);
  };

type Change = (hand: Hand, id: string) => Promise<unknown>;

/** Makes a change, and undoes it at once half of the times. */
const toAndFro =
  (change: Change, undo = change): Change =>
  async (hand, id) => {
    const result = await change(hand, id);
    // The draw comes after the change has been awaited, so the undoing follows a finished call.
    // Where no `undo` is given, the same change runs twice, which suits toggles: two calls of
    // `togglePinPost` lead back to the start. The result is that of the last call.
    return hand.chance() < 0.5 ? undo(hand, id) : result;
  };

const react: Change = ({ url }, id) => toggleReaction(url, id, 'smile');
const acknowledge: Change = ({ url }, id) => acknowledgePost(url, id);
const save: Change = ({ url }, id) => savePostPreference(url, id);
const unsave: Change = ({ url }, id) => deleteSavedPost(url, id);

/**
 * The id that a `Change` gets is here the user's and not a post's, which lets `clock` use
 * `toAndFro` too.
 */
const chooseClock =
  (value: string): Change =>
  ({ url }, user_id) =>
    savePreference(url, [{ user_id, category: 'display_settings', name: 'use_military_time', value }]);

export async function open({ url }: Pick<Hand, 'url'>, id: string) {
  await switchToChannelById(url, id);
  EphemeralStoreSingleton.removeSwitchingToChannel(id); // its screen does so too
}

/**
 * The keys are the names in `act`'s lines. `HABITS` takes the entries in this order, so adding,
 * removing or moving one changes which deed a given number leads to.
 */
const DEEDS: Record<string, Deed> = {
  post: withOne(LIVE_CHANNEL, ({ url, chance }, id) => send(url, sentence(chance), { channelId: id })),
  reply: withOne(`${LIVE_POST} and root_id = ''`, async ({ url, chance, pick }, rootId) => {
    // The row chosen before holds only an id, so the channel is looked up in the store. This
    // lookup also draws a number and leaves its mark in the trace.
    const channelId = await pick('select channel_id from Post where id = ?', rootId);
    return channelId && send(url, sentence(chance), { channelId, rootId });
  }),
  edit: withOne(OWN_POST, ({ url, chance }, id) => editPost(url, id, sentence(chance))),
  delete: withOne(OWN_POST, ({ url }, id) => deletePost(url, { id, type: '' })),
  react: withOne(NEW_POST, toAndFro(react)),
  acknowledge: withOne(
    NEW_POST,
    toAndFro(acknowledge, ({ url }, id) => unacknowledgePost(url, id)),
  ),
  pin: withOne(
    NEW_POST,
    toAndFro(({ url }, id) => togglePinPost(url, id)),
  ),
  save: withOne(LIVE_POST, toAndFro(save, unsave)),
  unsave: withOne("select name from Preference where category = 'flagged_post'", unsave),
  clock: async (hand) =>
    toAndFro(chooseClock('true'), chooseClock('false'))(hand, await getCurrentUserId(storeOf(hand.url))),
  // Turns the present setting round. The app switches over only after the choice has been saved;
  // when saving fails, the error is returned and the stores keep their mode.
  async collapse({ url }) {
    const database = storeOf(url);
    const choice = { userId: await getCurrentUserId(database), isOn: !(await getIsCRTEnabled(database)) };
    const { error } = await saveChoiceOfThreads(url, choice);
    return error ? { error } : handleCRTToggled(url);
  },
  keywords: async ({ url, chance }) => wish(url, { kind: 'notify_props', value: { mention_keys: sentence(chance) } }),
  async nameFormat({ url, chance }) {
    // This goes straight to the client, which rejects on failure, so the error is caught and put
    // into the shape that `act` reads.
    const user_id = await getCurrentUserId(storeOf(url));
    const value = chance() < 0.5 ? 'username' : 'full_name';
    const choice = { user_id, category: 'display_settings', name: 'name_format', value };
    // No screen of the app offers this, so it is sent as if from a browser beside it.
    return NetworkManagerSingleton.getClient(url)
      .savePreferences(user_id, [choice])
      .catch((error) => ({ error }));
  },
  async joinOrLeaveTeam({ url, pick }) {
    // When the teams can't be fetched, `teams` is missing, `id` becomes undefined and the deed
    // ends quietly.
    const { id } = (await fetchAllTeams(url)).teams?.find(({ name }) => name === 'lighthouse') ?? {};
    if (!id) return undefined;
    // Membership is judged by the device's own store, so a device that has missed news may ask to
    // join a team it is already in, or to leave one it has left.
    const isIn = await pick('select id from MyTeam where id = ?', id);
    return isIn ? removeCurrentUserFromTeam(url, id) : addCurrentUserToTeam(url, id);
  },
  direct: withOne(OTHER_USER, ({ url }, id) => makeDirectChannel(url, id, { shouldSwitchToChannel: false })),
  group: withOne(OTHER_USER, async ({ url, pick }, id) =>
    makeGroupChannel(url, [id, (await pick(OTHER_USER)) ?? id], { shouldSwitchToChannel: false }),
  ),
  open: withOne(LIVE_CHANNEL, open),
  pageBack: withOne('select channel_id from PostsInChannel', async ({ url, pick }, id) => {
    // Finds the post at the lower edge of the newest stretch. With stretches 100–200 and 500–900,
    // `max(earliest)` is 500, so the page before that post is fetched and the gap between the two
    // begins to close. `?1` stands twice for the single argument.
    const oldest = await pick(
      `select id from Post where channel_id = ?1 and id <> pending_post_id
       and create_at = (select max(earliest) from PostsInChannel where channel_id = ?1)`,
      id,
    );
    return oldest && fetchPostsBefore(url, id, { postId: oldest });
  }),
  join: withOne('select id from MyTeam', async ({ url, chance }, teamId) => {
    // A failed fetch gives an empty list; then the index is 0, the channel is undefined and
    // nothing is joined.
    const { channels = [] } = await fetchChannels(url, teamId);
    const channel = channels[Math.floor(chance() * channels.length)];
    return channel && joinChannel(url, teamId, { channelId: channel.id });
  }),
  leave: withOne(`${LIVE_CHANNEL} and c.type in ('O', 'P')`, ({ url }, id) => leaveChannel(url, id)),
  look: withOne(LIVE_CHANNEL, ({ url }, id) => fetchPostsForChannel(url, id)),
  read: withOne(LIVE_CHANNEL, async ({ url }, id) => {
    // Awaited first, so that the attempt to fetch the channel's posts is over before it is marked
    // as read.
    await fetchPostsForChannel(url, id);
    void markChannelAsRead(url, id); // without a connection it would be waited for
  }),
  readLater: withOne(LIVE_POST, ({ url }, id) => markPostAsUnread(url, id)),
  mute: withOne(
    LIVE_CHANNEL,
    toAndFro(({ url }, id) => toggleMuteChannel(url, id)),
  ),
  favorite: withOne(LIVE_CHANNEL, ({ url }, id) => toggleFavoriteChannel(url, id)),
  rename: withOne(`${LIVE_CHANNEL} and c.type in ('O', 'P')`, ({ url, chance }, id) =>
    patchChannel(url, id, { display_name: sentence(chance), header: sentence(chance) }),
  ),
  archive: withOne(`${LIVE_CHANNEL} and c.type in ('O', 'P')`, ({ url }, id) => archiveChannel(url, id)),
  restore: withOne('select id from Channel where delete_at > 0', ({ url }, id) => unarchiveChannel(url, id)),
  follow: withOne('select id from Thread where reply_count > 0', async ({ url, pick }, id) => {
    // Used as a yes or no: a row means that the thread is followed, so following ends; no row ("-"
    // in the trace) means that it begins.
    const isFollowing = await pick('select id from Thread where is_following and id = ?', id);
    return updateThreadFollowing(url, id, { following: !isFollowing });
  }),
  openThread: withOne(FOLLOWED, async ({ url }, id) => {
    EphemeralStoreSingleton.setCurrentThreadId(id); // what fails to come is asked for again while it is open
    await fetchPostThread(url, id);
    return markThreadAsRead(url, id);
  }),
  pageBackThread: withOne(BEGUN, async ({ url, pick }, id) => {
    // Takes the oldest sent reply within the loaded stretch. With `earliest` at 500 and replies at
    // 200, 510 and 700 it is the one at 510: the one at 200 lies outside, and no reply needs to
    // have the exact time 500.
    const oldest = await pick(
      `select id from Post where root_id = ?1 and create_at = (
         select min(p.create_at) from Post p join PostsInThread w using (root_id)
         where root_id = ?1 and p.create_at >= w.earliest and p.id <> pending_post_id)`,
      id,
    );
    const post = oldest && (await getPostById(storeOf(url), oldest));
    // The page's start is given by id and time together, so the post's whole record is read from
    // the store.
    return post && fetchPostThread(url, id, { fromPost: post.id, fromCreateAt: post.createAt });
  }),
  unreadThread: withOne(FOLLOWED, async ({ url, pick }, id) => {
    const reply = await pick('select id from Post where root_id = ? and id <> pending_post_id', id);
    return reply && markThreadAsUnread(url, undefined, { threadId: id, postId: reply });
  }),
  // Closes the websockets and leaves them closed, so later deeds happen without live news until
  // `comeBack` is drawn.
  goAway: async () => WebsocketManagerSingleton.closeAll(),
  readThreads: async ({ url, pick }) => {
    const teamId = await pick('select id from MyTeam');
    return teamId && updateTeamThreadsAsRead(url, teamId);
  },
};

/**
 * Repeated entries are likelier to be drawn. `goAway` stands here once and `comeBack` five times,
 * so absences tend to be short; `open` stands here four times. `comeBack` is wrapped in a function
 * because its constant is defined further down: naming it directly would throw while the module
 * loads.
 */
const HABITS: [string, Deed][] = [
  ...Object.entries(DEEDS),
  ...Array<[string, Deed]>(5).fill(['comeBack', () => comeBack()]),
  ...Array<[string, Deed]>(3).fill(['open', withOne(LIVE_CHANNEL, open)]),
];

const sentence = (chance: Chance) => `${chance() < 0.2 ? '@all ' : ''}Message ${Math.floor(chance() * 1e6)}`;

/**
 * The client has to exist before `login` can use it. The outbox and the open channel are looked
 * after only once the login has succeeded; a failure is thrown, so no voyage goes on with a device
 * that isn't signed in.
 */
export async function signIn(url: string, loginId: string): Promise<void> {
  await NetworkManagerSingleton.createClient(url);
  const config = { DiagnosticId: 'harbour' };
  const { error } = await login(url, { loginId, password: 'secret', config, serverDisplayName: 'Harbour' });
  if (error) throw error;
  keepOutbox(url);
  keepChannelOpen(url);
}

/** Does the deed of that number, from 0 to below 1. Gives its name, what it was about, and why it failed. */
export async function act(url: string, number: number): Promise<string> {
  // Spreads the number over the range of 32 bits: 0.25 becomes the seed 1073741824. The same
  // number with the same stores makes the same choices.
  const chance = seededRandom(number * 2 ** 32);
  // An empty list gives undefined, since index 0 holds nothing.
  const choose = <Entry>(list: readonly Entry[]) => list[Math.floor(chance() * list.length)];
  const trace: string[] = [];
  const pick: Hand['pick'] = async (sql, ...args) => {
    // SQL promises no order of its own, and without one the same draw could hit another row. As
    // this is appended, a statement must not end with its own `order by`; that is why `NEW_POST`
    // wraps its sorting in a subquery.
    const row = choose(await readRows(url, `${sql} order by 1`, args));
    trace.push(row ?? '-');
    return row;
  };
  const [name, deed] = choose(HABITS) ?? ['', comeBack];
  const result = await deed({ url, chance, pick });
  // `Object` turns undefined into an empty object, so a deed without a result can be asked for
  // `error` as well.
  return [name, ...trace, Object(result).error ?? ''].join(' ');
}

/** Connects again after a lost connection. */
export const comeBack = () => WebsocketManagerSingleton.openAll('WebSocket Reconnect');

/**
 * The websocket's connection id. It stays the same for as long as the server could tell the device of all that has
 * happened.
 */
export const getConnectionId = (url: string) => WebsocketManagerSingleton.getClient(url)?.getConnectionId();

/** Tries again what couldn't be sent, and opens every channel and thread and the saved posts, without reading them. */
export async function lookThrough(url: string) {
  // Each step waits for the one before. Unsent posts go first, recognised by an id that equals the
  // pending one; then come the channels, the threads that are followed or begun, and the saved
  // posts.
  const database = storeOf(url);
  const posts = await database.get<PostModel>('Post').query().fetch();
  for (const post of posts) if (post.id === post.pendingPostId) await retryFailedPost(url, post);
  for (const id of await readRows(url, 'select id from MyChannel')) await fetchPostsForChannel(url, id);
  for (const id of await readRows(url, `${FOLLOWED} union ${BEGUN}`)) await fetchPostThread(url, id);
  await fetchSavedPosts(url);
}
