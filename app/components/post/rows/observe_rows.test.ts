/*
 * Tests the rows of a post list against a real test database: what the first rows contain, how
 * neighbours and rights shape them, and which rows are renewed by a write. `list` stores posts and
 * subscribes to their rows, and the tests then write records and look at the newest rows. The
 * world that `beforeEach` stores is shared by all tests, so most of them add only what they are
 * about.
 */
import { BehaviorSubject } from 'rxjs';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { continuesPrevious } from '@/components/post/post_layout';
import type { PostRow } from '@/components/post/post_row';
import type { PostModel } from '@/database/models/post';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import { setCurrentTeamId, setCurrentUserId } from '@/database/operator/system_values';
import { newChannel, newPost, newRecord, openTestOperator, save, settle } from '@/database/testing/test_database';
import { observePostRows } from './observe_rows';

/**
 * Replaced before each test. The helpers below read it when they are called, so they always write
 * to the database of the running test.
 */
let database: Database;

// The user is "me", in the public channel "c1" of team "t1". The channel's role grants adding
// reactions and deleting one's own posts, but neither removing reactions nor deleting the posts of
// others. The test of rights depends on this.
beforeEach(async () => {
  const { operator, ...opened } = await openTestOperator();
  database = opened.database;
  await setCurrentUserId(operator, 'me');
  await setCurrentTeamId(operator, 't1');
  await store(
    ...['me', 'ann', 'bob'].map((id) => record('User', id, { username: id, roles: 'system_user' })),
    record('User', 'bot', { isBot: true }),
    record('Team', 't1'),
    newChannel(database, 'c1', { type: 'O', name: 'dev', teamId: 't1' }),
    record('MyChannel', 'c1', { roles: 'channel_user' }),
    record('Role', 'r1', { name: 'channel_user', permissions: ['add_reaction', 'delete_post'] }),
  );
});

const record = (table: string, id: string, values = {}) => newRecord(database, table, { id, ...values });
/**
 * Waits after the write until its effects have settled, so a test can look at the rows in the next
 * line.
 */
const store = (...records: Model[]) => save(database, ...records).then(settle);
const setConfig = (id: string, value: string) => store(record('Config', id, { value }));
/**
 * Changes a stored record through a prepared update. The values are laid over the record, and all
 * others stay.
 */
const change = async (table: string, id: string, values: object) =>
  store((await database.get(table).find(id)).prepareUpdate((row) => Object.assign(row, values)));
/**
 * Posts are Ann's unless a test says otherwise, which makes neighbours in a list share an author.
 */
const post = (id: string, values: Parameters<typeof newPost>[2] = {}) =>
  newPost(database, id, { userId: 'ann', ...values });
/**
 * A stretch of a thread that is in the database, from `earliest` to `latest`. Its id contains
 * `earliest`, so one thread can have several stretches if they begin at different times.
 */
const stretch = (rootId: string, earliest = 0, latest = 100) =>
  record('PostsInThread', `${rootId} ${earliest}`, { rootId, earliest, latest });

/**
 * Stores the posts and observes their rows until the test ends. `rows` returns the newest rows at
 * the time of the call, so it must be called again after a write. `emitted` keeps every emission,
 * for tests that count them.
 */
async function list(posts: PostModel[], { hasNeighbours = true }: { hasNeighbours?: boolean } = {}) {
  await store(...posts);
  const lists = new BehaviorSubject(posts);
  const emitted: (readonly PostRow[])[] = [];
  const subscription = observePostRows(database, lists, { hasNeighbours }).subscribe((rows) => emitted.push(rows));
  onTestFinished(() => subscription.unsubscribe());
  // Exactly one emission is expected: the rows may not first come out incomplete and then be
  // filled in.
  await expect.poll(() => emitted.length).toBe(1);
  return { lists, emitted, rows: () => emitted.at(-1) ?? [] };
}

test('the first rows are whole: reactions by age, files, the thread, and all that the texts name', async () => {
  // The younger reaction is stored first, so the order in the row must come from `createAt`. The
  // preference for "p2" has another category, and must not make that post a saved one.
  await store(
    record('Reaction', 'r1', { postId: 'p1', userId: 'ann', emojiName: 'gull', createAt: 2 }),
    record('Reaction', 'r2', { postId: 'p1', userId: 'bob', emojiName: '+1', createAt: 1 }),
    record('File', 'f1', { postId: 'p1' }),
    record('Preference', 'saved', { category: 'flagged_post', name: 'p1', value: 'true' }),
    record('Preference', 'other', { category: 'tutorial', name: 'p2', value: 'true' }),
    record('Thread', 'p1', { replyCount: 2, unreadMentions: 1 }),
    ...['bob', 'me'].map((userId) => record('ThreadParticipant', userId, { threadId: 'p1', userId })),
    ...['gull', 'seal'].map((name) => record('CustomEmoji', `${name}-id`, { name })),
    record('Config', 'CollapsedThreads', { value: 'always_on' }),
    record('Config', 'Version', { value: '9.0.0' }),
  );
  // The emoji of the author's status belongs to the names of a post too, which is why "seal" is
  // expected for "p1".
  await change('User', 'ann', { props: { customStatus: '{"emoji":"seal"}' } });
  // The names hide in different places: in a field of a card, in the values of a system message,
  // and in the list of people who could be added to the channel.
  const { rows } = await list([
    post('p1', { props: { attachments: [{ fields: [{ value: '@bob in ~dev' }] }] } }),
    post('p2', { type: 'system_header_change', props: { new_header: 'ask @me' } }),
    post('p3', { userId: '', props: { add_channel_member: { usernames: ['bob'] } } }),
  ]);
  const [first, second] = rows();
  // The participants are stored as Bob, then me, and come out in reverse. One unread mention is
  // enough for `isUnread`, even without unread replies.
  expect(first).toMatchObject({
    author: { id: 'ann' },
    files: [{ id: 'f1' }],
    reactions: [{ emojiName: '+1' }, { emojiName: 'gull' }],
    isSaved: true,
    thread: { replyCount: 2, isUnread: true, participants: [{ id: 'me' }, { id: 'bob' }] },
  });
  expect(second).toMatchObject({ isSaved: false, thread: undefined });
  const named = ({ scope }: PostRow) =>
    [scope.users, scope.channels, scope.customEmojis].flatMap((all) => [...all.keys()]);
  // Each scope holds only what its own post names. Ann is in the second because the sentence about
  // the header names the author.
  expect(rows().map(named)).toEqual([['bob', 'dev', 'gull', 'seal'], ['ann', 'me'], ['bob']]);
});

test('who continues the post before, and so needs no header', async () => {
  // Three ways to know a thread: "root" has its first post and a stretch, "unknown" has a stretch
  // but no first post, and "unopened" has only a reply count in its thread.
  await store(stretch('root'), stretch('unknown'), record('Thread', 'unopened', { replyCount: 1 }));
  // The order is part of the test, since each post is compared with the one before it. The flag
  // tells whether it continues that one. Both orphans need a header because their thread's first
  // post isn't in the database, and so do both posts of the bot.
  const cases = [
    [post('first'), false],
    [post('second'), true],
    [post('unopened'), false],
    [post('root'), false],
    [post('reply', { rootId: 'root' }), true],
    [post('next reply', { rootId: 'root' }), true],
    [post('after a reply'), false],
    [post('reply that stands apart', { rootId: 'root' }), false],
    [post('orphan', { rootId: 'unknown' }), false],
    [post('next orphan', { rootId: 'unknown' }), false],
    [post('bot', { userId: 'bot' }), false],
    [post('bot again', { userId: 'bot' }), false],
  ] as const;
  const posts = cases.map(([listed]) => listed);
  const { rows } = await list(posts);
  expect(rows().map((row) => [row.post.id, continuesPrevious(row)])).toEqual(cases.map(([{ id }, is]) => [id, is]));
  // Without neighbours no post has one before it, so none can continue it.
  expect((await list(posts, { hasNeighbours: false })).rows().some(continuesPrevious)).toBe(false);
});

// The columns are the user's wish, the author of the thread's first post, the time of the user's
// own reply, and the expected mark. The stretch runs from 0 to 100, so with "any" a reply at 50
// marks Bob's thread, and one at 500 doesn't.
test.each([
  ['root', 'me', undefined, true],
  ['root', 'bob', 50, false],
  ['any', 'bob', 50, true],
  ['any', 'bob', 500, false],
  ['never', 'me', 50, false],
])(
  'told of "%s" replies, in a thread of %s with an own one at %s: marked %s',
  async (comments, userId, ownAt, marked) => {
    await change('User', 'me', { notifyProps: { comments } });
    // The older stretch, from -50 to -10, is there to be ignored: only the latest one of a thread
    // counts.
    await store(post('root', { userId }), stretch('root'), stretch('root', -50, -10));
    const { rows } = await list([post('theirs', { rootId: 'root' })]);
    // A note that only the user sees is no reply. The count stays 1, or becomes 2 with the user's
    // own reply, even if that lies outside the stretch.
    await store(post('note to me', { rootId: 'root', type: 'system_ephemeral' }));
    if (ownAt) await store(post('own', { rootId: 'root', userId: 'me', createAt: ownAt }));
    expect(rows()[0]).toMatchObject({ highlightReplyBar: marked, commentCount: ownAt ? 2 : 1 });
  },
);

test('what the user may do follows roles, channel and settings', async () => {
  const offer = { type: 'system_ephemeral', props: { add_channel_member: {} } };
  // There is no record of channel "c2". Its post shows the defaults: reactions may be removed, but
  // nothing may be deleted.
  const { rows } = await list([post('own', { userId: 'me' }), post('offer', offer), post('far', { channelId: 'c2' })]);
  // Joins the names of the rights that hold, so '' means that none of the four does.
  const rights = () =>
    rows().map(({ canDelete, canRemoveReaction, isPostAddChannelMember, areReactionsDisabled }) =>
      Object.entries({ canDelete, canRemoveReaction, isPostAddChannelMember, areReactionsDisabled })
        .flatMap(([name, holds]) => (holds ? name : []))
        .join(),
    );
  expect(rights()).toEqual(['canDelete', '', 'canRemoveReaction']);
  // The rights swap: the user's own post can no longer be deleted, while Ann's can. The right to
  // manage members also turns her note into an offer to add people.
  await change('Role', 'r1', { permissions: ['delete_others_posts', 'manage_public_channel_members'] });
  expect(rights()).toEqual(['', 'canDelete,isPostAddChannelMember', 'canRemoveReaction']);

  // Reactions are closed only where the channel's name and the setting come together, and not for
  // an administrator. An archived channel is closed to administrators as well.
  await change('Channel', 'c1', { name: 'town-square' });
  await setConfig('ExperimentalTownSquareIsReadOnly', 'true');
  expect(rights()[0]).toBe('areReactionsDisabled');
  await change('User', 'me', { roles: 'system_admin' });
  expect(rights()[0]).toBe('');
  await change('Channel', 'c1', { deleteAt: 1 });
  expect(rights()[0]).toBe('areReactionsDisabled');
});

test('among 5,000 posts a change renews its own rows, and the store is asked about those alone', async () => {
  // Each post mentions Bob, and only the eighth is by the bot, so a change of the bot may renew no
  // row but "p7".
  const posts = Array.from({ length: 5000 }, (_, i) =>
    post(`p${i}`, { message: '@bob', userId: i === 7 ? 'bot' : 'ann' }),
  );
  const { lists, rows } = await list(posts);
  const call = vi.spyOn(database, 'call');
  // Returns the ids of the rows that aren't the same objects as before the act. The limit is on
  // the length of all database calls as text: 5,000 ids can't fit into 5,000 characters, so a
  // query for the whole list would fail here.
  const renewedBy = async (act: () => unknown) => {
    const before = new Set(rows());
    call.mockClear();
    await act();
    await settle();
    expect(JSON.stringify(call.mock.calls).length).toBeLessThan(5000);
    return rows().flatMap((row) => (before.has(row) ? [] : row.post.id));
  };
  const { scope } = rows()[3] ?? {};
  const newest = post('new');

  expect(await renewedBy(() => store(record('Reaction', 'r1', { postId: 'p3' })))).toEqual(['p3']);
  // A reaction renews the row but not its scope, so whatever depends on the scope alone sees no
  // change.
  expect(rows()[3]?.scope).toBe(scope);
  expect(await renewedBy(() => change('Post', 'p4', { message: 'edited' }))).toEqual(['p4']);
  expect(await renewedBy(() => change('User', 'bot', { nickname: 'Robbie' }))).toEqual(['p7']);
  // The status and the channel's display name aren't among the values that rows depend on, so
  // these two writes renew nothing.
  expect(await renewedBy(() => change('User', 'me', { status: 'away' }))).toEqual([]);
  expect(await renewedBy(() => change('Channel', 'c1', { displayName: 'Dev' }))).toEqual([]);
  // The new post becomes the next neighbour of "p4999". That changes the place of the older row,
  // so it is renewed as well.
  expect(await renewedBy(() => store(newest).then(() => lists.next([...posts, newest])))).toEqual(['p4999', 'new']);
});

test('a pending post keeps its files until the confirmed one takes its place', async () => {
  const [pending, file] = [post('pending'), record('File', 'f1', { postId: 'pending' })];
  await store(file);
  const { lists, emitted } = await list([pending]);
  const confirmed = post('confirmed');
  const moved = file.prepareUpdate((row) => Object.assign(row, { postId: 'confirmed' }));
  // One write removes the pending post, adds the confirmed one and moves the file. The list still
  // contains the pending post at this moment, and its last row must stay as it was.
  await store(pending.prepareDestroyPermanently(), confirmed, moved);
  lists.next([confirmed]);
  await settle();
  // Two emissions and no third between them: the post is never shown without its file.
  expect(emitted.map(([row]) => `${row?.post.id} ${row?.files.length}`)).toEqual(['pending 1', 'confirmed 1']);
});
