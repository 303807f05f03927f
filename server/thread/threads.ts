/*
 * Keeps track of who follows which thread and how far they have read it, and answers the routes
 * that list, read and follow threads. The state is one membership per root post and user in
 * `store.threadMembers`, holding `following`, `last_viewed_at` and `update_at`. Unread counts are
 * not stored but worked out from `last_viewed_at` whenever a thread is shown. New replies come in
 * through `threadGrew`, requests through the routes, and both end by telling the users concerned
 * over the hub.
 */
import { collapsesThreads } from '@server/channel/read_state';
import type { Chat } from '@server/chat';
import { invalid, notFound } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { pushRead } from '@server/live/push';
import { showPost, threadOf } from '@server/post/post_view';
import { demandSelf } from '@server/role/roles';
import type { Store, ThreadMember } from '@server/store';
import { showUsers } from '@server/user/people';
import { usersOf } from '@server/user/user_search';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiPost } from '@/types/post';
import type { ApiThread, ApiThreads } from '@/types/thread';

type ThreadCall = Call<'team' | 'thread' | 'user'>;

export const threadRoutes = routes({
  'GET /users/:user/teams/:team/threads': (call) => listThreads(call),
  'PUT /users/:user/teams/:team/threads/read': (call) => readAll(call),
  'GET /users/:user/teams/:team/threads/:thread': (call) => {
    const { root, userId } = ownThread(call);
    return showThread(call.chat, root, { userId, extended: call.flag('extended') });
  },
  'PUT /users/:user/teams/:team/threads/:thread/read/:time': (call) => {
    const time = Number(call.part('time'));
    // 'abc' gives NaN and must be refused: no `create_at` is greater than NaN, so storing it would
    // make every reply count as read.
    if (!Number.isFinite(time)) throw invalid('time');
    return readUntil(call, time);
  },
  'POST /users/:user/teams/:team/threads/:thread/set_unread/:post': (call) => {
    const post = call.store.posts.get(call.part('post'));
    if (!post) throw notFound('post');
    // Replies count as unread if they are later than the mark. For a post made at 5000 the mark
    // becomes 4999, so the post itself is unread again.
    return readUntil(call, post.create_at - 1);
  },
  'PUT /users/:user/teams/:team/threads/:thread/following': (call) => choose(call, { following: true }),
  'DELETE /users/:user/teams/:team/threads/:thread/following': (call) => choose(call, { following: false }),
});

/**
 * After a reply its author, the thread's author and everybody mentioned follow the thread, and all followers are told.
 */
export function threadGrew(
  chat: Chat,
  root: ApiPost,
  { reply, mentioned }: { reply: ApiPost; mentioned: ReadonlySet<string> },
) {
  const { store } = chat;
  const members = store.channelMembers.ofLeft(root.channel_id);
  // People mentioned in the root post join at the first reply, as do members who follow the
  // channel's threads automatically. Duplicates do no harm, since `follow` returns a membership
  // that exists already.
  const concerned = [root.user_id, ...(store.mentions.get(root.id) ?? [])];
  for (const [userId, { notify_props }] of members) {
    if (notify_props.channel_auto_follow_threads === 'on') concerned.push(userId);
  }
  // Leaves the choice of those who stopped following alone, unlike the next line, where a mention
  // in the reply makes them follow again.
  for (const userId of concerned) if (members.has(userId)) follow(store, root, { userId, post: reply });
  for (const userId of mentioned) follow(store, root, { userId, post: reply }).following = true;
  const author = follow(store, root, { userId: reply.user_id, post: reply });
  // Writing a reply marks the thread as read up to that reply, so authors don't see their own
  // words as unread. This changes the object from `follow` in place, which therefore has to be the
  // stored one.
  Object.assign(author, { following: true, last_viewed_at: reply.create_at, update_at: reply.create_at });
  // Lets the thread show up in lists asked for with `since`. It is set before the announcement so
  // that this carries the new state.
  root.update_at = reply.create_at;
  announceThread(chat, root);
}

/** Sends the thread's present state to its followers. */
export function announceThread(chat: Chat, root: ApiPost) {
  const { store, hub } = chat;
  const team_id = store.channels.get(root.channel_id)?.team_id ?? '';
  for (const [userId, { following }] of store.threadMembers.ofLeft(root.id)) {
    // The thread is built separately for each follower, because unread counts differ between them.
    // Skipping people who aren't listening or don't collapse threads saves that work.
    if (!following || !hub.isListening(userId) || !collapsesThreads(store, userId)) continue;
    const thread = JSON.stringify(showThread(chat, root, { userId, extended: true }));
    hub.send(WebsocketEvents.THREAD_UPDATED, { thread }, { user_id: userId, team_id });
  }
}

/** Makes someone follow a thread, unless they have stopped doing so. Gives their membership. */
function follow(store: Store, root: ApiPost, { userId, post: { create_at } }: { userId: string; post: ApiPost }) {
  const known = store.threadMembers.get(root.id, userId);
  // The mark lies just before the post, so a new follower has that post unread but not the replies
  // before it. With a reply at 5000 the mark is 4999, and a reply at 4000 counts as read.
  const member: ThreadMember = { following: true, last_viewed_at: create_at - 1, update_at: create_at };
  return known ?? store.threadMembers.set(root.id, userId, member);
}

function showThread(chat: Chat, root: ApiPost, { userId, extended }: { userId: string; extended: boolean }): ApiThread {
  const { store } = chat;
  // The participants are split off because the extended form replaces them with full users; the
  // rest of the summary is copied as it is.
  const { participants, ...summary } = threadOf(store, root.id);
  const people = usersOf(
    store,
    participants.map(({ id }) => id),
  );
  const member = store.threadMembers.get(root.id, userId);
  return {
    id: root.id,
    ...summary,
    last_viewed_at: member?.last_viewed_at ?? 0,
    participants: extended ? showUsers(chat, people, userId) : participants,
    post: showPost(store, root, userId),
    is_following: member?.following ?? false,
    ...unreadIn(store, root, { userId, member }),
    delete_at: root.delete_at,
  };
}

/**
 * Someone who doesn't follow the thread has nothing unread, whatever their mark says. With a mark
 * of 4999, replies at 4000 and 5000 and a deleted one at 6000, one is unread. Mentions are counted
 * among the unread replies, so they can't exceed them.
 */
function unreadIn(store: Store, root: ApiPost, { userId, member }: { userId: string; member?: ThreadMember }) {
  const since = member?.last_viewed_at ?? 0;
  const unread = member?.following
    ? store.posts.repliesTo(root.id).filter(({ create_at, delete_at }) => create_at > since && !delete_at)
    : [];
  const mentions = unread.filter(({ id }) => store.mentions.get(id)?.has(userId));
  return { unread_replies: unread.length, unread_mentions: mentions.length };
}

/** The latest reply first. With `since`, also threads that were read, left or deleted after that time. */
function listThreads(call: Call<'team' | 'user'>): ApiThreads {
  const { chat, store, query } = call;
  const userId = call.part('user');
  demandSelf(chat, call.user.id, userId);
  const since = call.number('since');
  // The totals cover the followed, undeleted threads and ignore `since`, `unread` and paging, so
  // they stay the same from page to page.
  const followed = threadsIn(call).filter(({ root, member }) => member.following && !root.delete_at);
  const unread = followed.map(({ root, member }) => unreadIn(store, root, { userId, member }));
  const totals = {
    total: followed.length,
    total_unread_threads: unread.filter(({ unread_replies }) => unread_replies > 0).length,
    total_unread_mentions: unread.reduce((sum, { unread_mentions }) => sum + unread_mentions, 0),
  };
  if (call.flag('totalsOnly')) return { ...totals, threads: null };

  // Threads the user has left appear just with `since`, so that a client can learn of the change,
  // and deleted ones just with the `deleted` flag. A change to either the root or the membership
  // is enough to pass `since`.
  const wanted = threadsIn(call)
    .filter(({ root, member }) => (member.following || since) && (!root.delete_at || call.flag('deleted')))
    .filter(({ root, member }) => !since || Math.max(root.update_at, member.update_at) >= since)
    .filter(({ root, member }) => !call.flag('unread') || unreadIn(store, root, { userId, member }).unread_replies > 0)
    .sort((a, b) => b.activity - a.activity);
  // A `per_page` of 0 counts as not given and falls through to `pageSize`.
  const size = call.number('per_page') || call.number('pageSize', 60);
  const before = query.get('before');
  const after = query.get('after');
  // Strictly older, so the thread named in `before` isn't repeated on the next page.
  const rest = before ? wanted.filter(({ activity }) => activity < activityOf(store, before)) : wanted;
  // The list runs from newest to oldest, so the threads nearest to `after` are at its end. With
  // activities 9, 8, 7, 6, `after` at 6 and a size of 2, the filter leaves 9, 8, 7 and the slice
  // gives 8, 7. Cutting from the front would skip 7.
  const threads = after
    ? rest.filter(({ activity }) => activity > activityOf(store, after)).slice(-size)
    : rest.slice(0, size);
  return {
    ...totals,
    threads: threads.map(({ root }) => showThread(chat, root, { userId, extended: call.flag('extended') })),
  };
}

/** All threads in a team that the user follows or has followed. Conversations belong to every team. */
function threadsIn(call: Call<'team' | 'user'>) {
  const { store } = call;
  return Array.from(store.threadMembers.ofRight(call.part('user'))).flatMap(([rootId, member]) => {
    const root = store.posts.get(rootId);
    const channel = store.channels.get(root?.channel_id ?? '');
    // Memberships outlast the user's time in the channel, so they are checked against its present
    // members here.
    if (!root || !channel || !store.channelMembers.has(channel.id, call.part('user'))) return [];
    // A channel without a team is a conversation. It passes for whichever team was asked for,
    // unless `excludeDirect` is set.
    if (channel.team_id ? channel.team_id !== call.part('team') : call.flag('excludeDirect')) return [];
    return { root, member, activity: activityOf(store, rootId) };
  });
}

/**
 * A thread without replies has no last reply time and is placed by when its root was posted.
 */
const activityOf = (store: Store, rootId: string) =>
  threadOf(store, rootId).last_reply_at || (store.posts.get(rootId)?.create_at ?? 0);

function ownThread(call: ThreadCall) {
  const userId = call.part('user');
  demandSelf(call.chat, call.user.id, userId);
  const root = call.store.posts.get(call.part('thread'));
  // Missing, deleted and foreign threads give the same answer, so a caller can't tell them apart.
  if (!root || root.delete_at || !call.store.channelMembers.has(root.channel_id, userId)) throw notFound('thread');
  return { root, userId };
}

function readUntil(call: ThreadCall, time: number) {
  const { chat, store } = call;
  const { root, userId } = ownThread(call);
  // Reading a thread doesn't make anyone follow it: without a membership, one is stored with
  // `following` false.
  const { following = false } = store.threadMembers.get(root.id, userId) ?? {};
  // Has to be counted before the new mark is stored, as the comparison below needs the old state.
  const before = unreadIn(store, root, { userId, member: store.threadMembers.get(root.id, userId) });
  const member = { following, last_viewed_at: time, update_at: store.now() };
  store.threadMembers.set(root.id, userId, member);
  const now = unreadIn(store, root, { userId, member });
  // Pushes just when the last unread reply goes: from 3 to 0, but not from 3 to 1 or from 0 to 0.
  if (before.unread_replies && !now.unread_replies)
    pushRead(chat, call.session, { channelId: root.channel_id, rootId: root.id });
  const data = { thread_id: root.id, channel_id: root.channel_id, timestamp: time };
  chat.hub.send(
    WebsocketEvents.THREAD_READ_CHANGED,
    { ...data, ...now },
    { user_id: userId, team_id: call.part('team') },
  );
  return showThread(chat, root, { userId, extended: false });
}

function readAll(call: Call<'team' | 'user'>) {
  const { chat, store } = call;
  demandSelf(chat, call.user.id, call.part('user'));
  const now = store.now();
  // Changes the stored memberships in place. As `threadsIn` yields them, this includes
  // conversations and threads the user has left.
  for (const { member } of threadsIn(call)) Object.assign(member, { last_viewed_at: now, update_at: now });
  const broadcast = { user_id: call.part('user'), team_id: call.part('team') };
  // Has no `thread_id`, unlike the event for a single thread.
  chat.hub.send(WebsocketEvents.THREAD_READ_CHANGED, { timestamp: now }, broadcast);
}

function choose(call: ThreadCall, { following }: { following: boolean }) {
  const { chat, store } = call;
  const { root, userId } = ownThread(call);
  // Unfollowing also creates a membership if there is none. That record of `following` false is
  // what keeps `threadGrew` from adding the user again without a mention. For a new follower the
  // mark lies before the root, so the replies so far count as unread.
  const member = follow(store, root, { userId, post: root });
  // The new `update_at` brings the choice into lists asked for with `since`.
  Object.assign(member, { following, update_at: store.now() });
  const { reply_count } = threadOf(store, root.id);
  chat.hub.send(
    WebsocketEvents.THREAD_FOLLOW_CHANGED,
    { thread_id: root.id, state: following, reply_count },
    { user_id: userId, team_id: call.part('team') },
  );
}
