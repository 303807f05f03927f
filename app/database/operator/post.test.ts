/*
 * Feeds raw posts to the operator and compares what the database then holds, mostly read back with
 * plain SQL as short strings. The operator and its database are opened anew before each test, and
 * the helpers read both variables at the time of the call. Tests build posts with `apiPost`, write
 * them through `store`, and look at the rows of posts, files, reactions, drafts and threads. Two
 * groups share a further set-up: one for a pending post that the server's copy replaces, one for
 * the stretches of time in which a channel's posts are known without gaps.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { MyChannelModel } from '@/database/models/my_channel';
import { newRecord, openTestOperator, save, settle } from '@/database/testing/test_database';
import type { ApiPost } from '@/types/post';
import { logWarning } from '@/utils/log';
import type { HandlePosts } from './post';

// Replaces the functions of the module with mocks, so that the last test can ask what `logWarning`
// was called with.
vi.mock('@/utils/log');

type Server = Awaited<ReturnType<typeof openTestOperator>>;
let database: Server['database'];
let operator: Server['operator'];
beforeEach(async () => {
  // The parentheses are needed: a statement that begins with a brace would be read as a block, not
  // as an assignment to the two variables.
  ({ database, operator } = await openTestOperator());
});

/**
 * `update_at` follows a given `create_at`, so a post made at 500 has also changed at 500 unless a
 * test says otherwise. `delete_at` has to be a number, because `handlePosts` drops records without
 * one. The empty `pending_post_id` differs from the id, which makes the post one of the server's;
 * a test makes an unsent post by giving both the same value.
 */
const apiPost = (id: string, values: Partial<ApiPost> = {}): ApiPost => ({
  id,
  create_at: 100,
  update_at: values.create_at ?? 100,
  edit_at: 0,
  delete_at: 0,
  user_id: 'u1',
  channel_id: 'c1',
  root_id: '',
  original_id: '',
  message: `message ${id}`,
  type: '',
  pending_post_id: '',
  ...values,
});
const file = (id: string, post_id: string) => ({ id, post_id, name: id, extension: 'txt', size: 1 });
const reaction = (post_id: string, emoji_name: string) => ({ post_id, emoji_name, user_id: 'u1', create_at: 1 });

/**
 * Gives the models of the batch, so an empty array means that the batch had nothing to write.
 * Posts that come with a `delete_at` above 0 are deleted in a write before it, which doesn't show
 * in the result.
 */
const store = (posts: ApiPost[], options: Partial<HandlePosts> = {}) =>
  operator.handlePosts({ actionType: '', posts, ...options, prepareRecordsOnly: false });
const rows = (sql: string) => database.select(sql);
/**
 * Joins the values of each row with a space. Null and empty text both become nothing, so a row of
 * three columns with only the first filled ends in two spaces.
 */
const column = async (sql: string) => (await rows(sql)).map((row) => Object.values(row).join(' '));
const posts = () => column('select id, message from Post order by id');
/**
 * Doesn't filter by channel: the tests that use it keep their stretches in `c1`.
 */
const stretches = () => column('select earliest, latest from PostsInChannel order by latest');

test('the same post twice is stored once, and only a newer copy changes it', async () => {
  // Of two records with the same id in one batch the later one counts, so `p1` is stored with the
  // message "later".
  await store([apiPost('p1'), apiPost('p2'), apiPost('p1', { message: 'later' })]);
  expect(await posts()).toEqual(['p1 later', 'p2 message p2']);
  // Both copies have `update_at` 100, as the stored rows do. That isn't older, so they still pass
  // as live, but a row is only updated by a greater value: 100 > 100 is false, and nothing is
  // written.
  expect(await store([apiPost('p1', { message: 'as old' }), apiPost('p2')])).toEqual([]);
  await store([apiPost('p1', { message: 'edited', update_at: 101 })]);
  expect(await posts()).toEqual(['p1 edited', 'p2 message p2']);
});

test('a batch gives each stream one emission, and one that changes nothing none', async () => {
  const emissions: number[] = [];
  database
    .get('Post')
    .query()
    .observeWithColumns(['message'])
    .subscribe(({ length }) => emissions.push(length));
  // Lets the first emission, of the empty table, arrive before the page is stored; otherwise the
  // two might not be counted apart.
  await settle();
  const page = { posts: [apiPost('p1'), apiPost('p2', { root_id: 'p1' })], order: ['p2', 'p1'] };
  await operator.handlePosts({ ...page, actionType: 'RECEIVED_IN_CHANNEL', prepareRecordsOnly: false });
  await settle();
  await operator.handlePosts({ ...page, actionType: 'RECEIVED_IN_CHANNEL', prepareRecordsOnly: false });
  await settle();
  // 0 is the empty table and 2 the page, whose posts arrive together because they are written in
  // one batch. Storing the same page again prepares no change, so no third number follows.
  expect(emissions).toEqual([0, 2]);
});

test('reactions, files and emojis get rows of their own; the caller keeps its record', async () => {
  const embeds = [{ type: 'link' as const }];
  const metadata = {
    embeds,
    reactions: [reaction('p1', 'party')],
    files: [file('f1', 'p1')],
    emojis: [{ id: 'e1', name: 'party' }],
  };
  const post = apiPost('p1', { metadata, file_ids: ['f1'] });
  await store([post, apiPost('p2', { metadata: { reactions: [] } })]);
  // `p1` keeps only the embeds. Nothing is left of the metadata of `p2` once its list of reactions
  // is taken out, so its column is null rather than an empty object.
  expect(await rows('select id, metadata from Post order by id')).toEqual([
    { id: 'p1', metadata: JSON.stringify({ embeds }) },
    { id: 'p2', metadata: null },
  ]);
  expect(
    await column('select post_id from Reaction union all select id from File union all select id from CustomEmoji'),
  ).toEqual(['p1', 'f1', 'e1']);
  // The lists are left out of a copy. Deleting them from the received object would pass the checks
  // of the tables above, but change a record that the caller may still use.
  expect(post.metadata).toBe(metadata);
  expect(Object.keys(metadata)).toHaveLength(4);

  // Without a list of reactions the stored ones stay, without file ids there are no files.
  await store([apiPost('p1', { metadata: {} })]);
  // The copy is as old as the stored post, so the row stays as it is, yet its content is still
  // compared: the missing `file_ids` make `f1` stale, while missing reactions are passed over.
  expect([await column('select emoji_name from Reaction'), await column('select id from File')]).toEqual([
    ['party'],
    [],
  ]);
  // Unlike a missing list, an empty one states that the post has no reactions, and the stored one
  // goes.
  await store([apiPost('p1', { metadata: { reactions: [] } })]);
  expect(await column('select emoji_name from Reaction')).toEqual([]);
});

test.each([
  { metadata: { reactions: 'x', files: 'x', emojis: {} } },
  { metadata: { reactions: [null], files: [null], emojis: [null] } },
  { props: 'x' },
])('a post with %j doesn’t keep the others out', async (values) => {
  // The cast lets values through that the type forbids. Both posts are in one batch, so an
  // exception while reading the first would also lose the second.
  await store([{ ...apiPost('p1'), ...values } as unknown as ApiPost, apiPost('p2')]);
  expect(await column('select id, props from Post order by id')).toEqual(['p1 {}', 'p2 {}']);
});

test('nor does one whose properties are nested too deeply for the browser', async () => {
  let props: Record<string, unknown> = {};
  for (let level = 0; level < 100_000; level++) props = { props };
  // Makes sure that the nesting is deep enough to matter: if this didn't throw, the test would
  // pass without testing anything.
  expect(() => JSON.stringify(props)).toThrow();
  await store([apiPost('p1', { props }), apiPost('p2')]);
  expect(await posts()).toEqual(['p1 message p1', 'p2 message p2']);
});

test('a copy that is older than the stored post takes neither reactions nor files from it', async () => {
  const metadata = { reactions: [reaction('p1', 'party')], files: [file('f1', 'p1')] };
  await store([apiPost('p1', { update_at: 200, metadata })]);
  const old = apiPost('p1', { metadata: { reactions: [reaction('p1', 'wave')], files: [file('f0', 'p1')] } });
  // 100 is less than the stored 200, so the copy is left out before its content is read. The empty
  // result covers both directions: "wave" and `f0` aren't added, "party" and `f1` aren't deleted.
  expect(await store([old])).toEqual([]);
});

test('a file of a server’s post can’t lie on this device, nor hide its type by turning its name round', async () => {
  // U+202E makes the text after it run from right to left, so that "fdp.exe" would be displayed as
  // "exe.pdf".
  const forged = { name: 'invoice\u202Efdp.exe', localPath: 'file:///cache/other/pay.png', mini_preview: 'file:///a' };
  await store([apiPost('p1', { metadata: { files: [{ ...file('f1', 'p1'), ...forged }] } })]);
  // The character is gone from the name, and the two spaces at the end stand for an empty path and
  // an empty thumbnail.
  expect(await column('select name, local_path, image_thumbnail from File')).toEqual(['invoicefdp.exe  ']);
});

test('the metadata of a notification is JSON text', async () => {
  const metadata = JSON.stringify({ reactions: [reaction('p1', 'party')], priority: { priority: 'urgent' } });
  await store([{ ...apiPost('p1'), metadata: metadata as ApiPost['metadata'] }]);
  // The text is parsed before the reactions are taken out, and what is left is stored as JSON
  // once, not as a quoted string.
  expect(await column('select metadata from Post')).toEqual(['{"priority":{"priority":"urgent"}}']);
  expect(await column('select emoji_name from Reaction')).toEqual(['party']);
});

test('deleted posts go at once with their sent replies and all but a draft that hangs off them; a partial record changes nothing', async () => {
  await store([apiPost('p1', { metadata: { reactions: [reaction('p1', 'party')], files: [file('f1', 'p1')] } })]);
  // The id of "unsent" equals its `pending_post_id`, which is how a post that was never sent is
  // recognised. Only `r1` counts as a sent reply.
  const replies = [apiPost('r1', { root_id: 'p1' }), apiPost('unsent', { root_id: 'p1', pending_post_id: 'unsent' })];
  await store(replies, { actionType: 'RECEIVED_IN_THREAD' });
  await store([apiPost('r2', { root_id: 'unknown' })]);
  await operator.handleThreads({
    threads: [{ id: 'p1', reply_count: 1, participants: [{ id: 'u2' }] }],
    teamId: 't1',
    prepareRecordsOnly: false,
  });
  await operator.handleDraft({ drafts: [{ channel_id: 'c1', root_id: 'p1' }], prepareRecordsOnly: false });
  // Without `delete_at` the comparison `undefined >= 0` is false, so the record is dropped before
  // it could overwrite stored fields with empty ones.
  const { delete_at, ...partial } = apiPost('p1');
  expect(await store([partial as ApiPost])).toEqual([]);

  // "unknown" has no row of its own, but replies are looked up by `root_id`, so its reply `r2`
  // goes too.
  const deleted = [apiPost('p1', { delete_at: 5 }), apiPost('unknown', { delete_at: 5 })];
  expect(await store(deleted, { prepareRecordsOnly: true })).toEqual([]);
  const tables = ['Reaction', 'File', 'Draft', 'PostsInThread', 'Thread', 'ThreadParticipant', 'ThreadsInTeam'];
  const left = await Promise.all(tables.map((table) => database.get(table).query().fetchCount()));
  // The numbers follow the order of `tables`; the single 1 is the draft of a reply to `p1`. The
  // unsent reply stays although its root is gone.
  expect([await posts(), ...left]).toEqual([['unsent message unsent'], 0, 0, 1, 0, 0, 0, 0]);
});

describe('a message that is sent', () => {
  const sent = { pending_post_id: 'u1:1000', create_at: 1000 };
  const receive = (post: ApiPost) => store([post], { actionType: 'RECEIVED_NEW', order: [post.id] });

  // Runs after the outer hook, so the database is already open. The file is stored under the
  // pending id first, and the post has to name it in `file_ids`: files of a post that it doesn't
  // list are deleted.
  beforeEach(async () => {
    await operator.handleFiles({ files: [file('f1', 'u1:1000')], prepareRecordsOnly: false });
    await receive(apiPost('u1:1000', { ...sent, file_ids: ['f1'] }));
  });

  test.each([
    ['slow', 1500, '1000 1500'],
    ['fast', 900, '900 1000'],
  ])(
    'gives way to the server’s, and stays in sight while the device’s clock is %s',
    async (_clock, create_at, stretch) => {
      // The pending row is deleted and `p1` created in one batch, and the file moves to the new
      // id. The stretch still covers the device's time 1000, as well as the server's: 1500 widens
      // it upwards, 900 downwards.
      await receive(apiPost('p1', { ...sent, create_at, file_ids: ['f1'], metadata: { files: [file('f1', 'p1')] } }));
      expect([await posts(), await column('select id, post_id from File')]).toEqual([['p1 message p1'], ['f1 p1']]);
      expect(await stretches()).toEqual([stretch]);
    },
  );

  test('gives way to nobody else’s, and to none once it is sent', async () => {
    await store([apiPost('p1')]);
    // `p2` names a post that already came from the server, and `p3` has another author than the
    // pending post it names. Both are stored, and neither removes a row.
    await store([
      apiPost('p1', { update_at: 200, message: 'edited' }),
      apiPost('p2', { pending_post_id: 'p1' }),
      apiPost('p3', { pending_post_id: 'u1:1000', user_id: 'u2' }),
    ]);
    expect(await posts()).toEqual(['p1 edited', 'p2 message p2', 'p3 message p3', 'u1:1000 message u1:1000']);
  });

  test('may fail; nobody else can say so of a post', async () => {
    // `failed` is kept because id and `pending_post_id` are equal. In `p2` they differ, so
    // `failed` is removed and the other property stays.
    await receive(apiPost('u1:1000', { ...sent, update_at: 2000, file_ids: ['f1'], props: { failed: true } }));
    await receive(apiPost('p2', { pending_post_id: 'u2:1', props: { failed: true, from_webhook: 'true' } }));
    expect(await column('select id, props from Post order by id')).toEqual([
      'p2 {"from_webhook":"true"}',
      'u1:1000 {"failed":true}',
    ]);
    expect(await column('select id from File')).toEqual(['f1']);
  });
});

describe('the stretches of a channel', () => {
  const at = (time: number, id = `p${time}`) => apiPost(id, { create_at: time });
  const receive = (actionType: HandlePosts['actionType'], ...times: number[]) => {
    const page = times.map((time) => at(time));
    // The times are given oldest first, while `order` has to be newest first, hence the reversal.
    return store(page, { actionType, order: page.map(({ id }) => id).reverse() });
  };
  const setStretches = async (ranges: [number, number][]) => {
    // Stored without an action, a post gets no stretch, so the rows saved below are the only ones.
    for (const [earliest] of ranges) await store([at(earliest)]);
    const values = ranges.map(([earliest, latest]) => ({ channelId: 'c1', earliest, latest }));
    await save(
      database,
      ...values.map((value, i) => newRecord(database, 'PostsInChannel', { id: `stretch${i}`, ...value })),
    );
  };

  // Each row gives the action, the stored stretches, the oldest and newest time of the page, and
  // the stretches expected. A page from 140 to 320 touches both 100–150 and 300–400 and joins them
  // to 100–400; one from 100 to 200 stays apart from 300–400. With `RECEIVED_BEFORE`, 240–299 is
  // joined to 300–400 although they don't overlap. `RECEIVED_SINCE` and `RECEIVED_AROUND` start no
  // stretch of their own, and `RECEIVED_NEW` extends the newest one.
  test.each<[HandlePosts['actionType'], [number, number][], [number, number], string[]]>([
    ['RECEIVED_IN_CHANNEL', [], [100, 200], ['100 200']],
    ['RECEIVED_SINCE', [], [100, 200], []],
    ['RECEIVED_BEFORE', [], [100, 200], ['100 200']],
    ['RECEIVED_NEW', [], [100, 200], ['100 200']],
    ['RECEIVED_AROUND', [], [100, 200], []],
    ['RECEIVED_IN_THREAD', [], [100, 200], []],
    [
      'RECEIVED_IN_CHANNEL',
      [
        [300, 400],
        [100, 150],
      ],
      [140, 320],
      ['100 400'],
    ],
    ['RECEIVED_IN_CHANNEL', [[300, 400]], [100, 200], ['100 200', '300 400']],
    [
      'RECEIVED_IN_CHANNEL',
      [
        [300, 400],
        [150, 160],
      ],
      [100, 200],
      ['100 200', '300 400'],
    ],
    ['RECEIVED_IN_CHANNEL', [[300, 400]], [310, 390], ['300 400']],
    ['RECEIVED_IN_CHANNEL', [[100, 200]], [200, 250], ['100 250']],
    [
      'RECEIVED_BEFORE',
      [
        [300, 400],
        [100, 250],
      ],
      [240, 299],
      ['100 400'],
    ],
    ['RECEIVED_SINCE', [[300, 400]], [350, 500], ['300 500']],
    ['RECEIVED_SINCE', [[300, 400]], [100, 200], ['300 400']],
    [
      'RECEIVED_NEW',
      [
        [300, 400],
        [100, 200],
      ],
      [500, 500],
      ['100 200', '300 500'],
    ],
  ])('%s with %j and a page %j: %j', async (actionType, stored, page, expected) => {
    await setStretches(stored);
    // The set turns a page such as 500 to 500 into a single post.
    await receive(actionType, ...new Set(page));
    expect(await stretches()).toEqual(expected);
  });

  test('don’t grow by an edit of a post that was stored without one, nor down to an old post', async () => {
    const receiveNew = (post: ApiPost) => store([post], { actionType: 'RECEIVED_NEW', order: [post.id] });
    await store([at(100)]);
    // The row exists, so this is an update and not a new post, and only new ones join a stretch
    // with this action.
    await receiveNew(apiPost('p100', { update_at: 500, message: 'edited' }));
    expect([await posts(), await stretches()]).toEqual([['p100 edited'], []]);
    await setStretches([[300, 400]]);
    await receiveNew(apiPost('old', { create_at: 50, pending_post_id: 'u2:50' }));
    expect(await stretches()).toEqual(['300 400']);
  });

  test('hold nothing that a page of their time doesn’t name', async () => {
    const unsent = apiPost('u1:150', { create_at: 150, pending_post_id: 'u1:150' });
    // The page runs from 100 to 200, so posts from 101 to 199 that it doesn't name are deleted:
    // `p160` goes. "twin" shares the millisecond of the edge and might be on the next page, `p210`
    // lies outside, and the post at 150 was never sent.
    await store([at(100, 'twin'), at(160), at(210), unsent]);
    await receive('RECEIVED_IN_CHANNEL', 100, 200);
    expect(await column('select id from Post order by create_at, id')).toEqual([
      'p100',
      'twin',
      'u1:150',
      'p200',
      'p210',
    ]);
  });

  test('reach to what wasn’t sent yet', async () => {
    await store([apiPost('u1:800', { create_at: 800, pending_post_id: 'u1:800' })]);
    await receive('RECEIVED_IN_CHANNEL', 100, 200);
    // The page ends at 200, but the stretch is drawn out to the unsent post at 800, which would
    // otherwise lie outside it.
    expect(await stretches()).toEqual(['100 800']);
    await store([apiPost('u1:900', { create_at: 900, pending_post_id: 'u1:900' })]);
    await receive('RECEIVED_SINCE', 850);
    expect(await stretches()).toEqual(['100 900']);
  });

  test('what a channel missed before it was first fetched is fetched from its first new message on', async () => {
    const channels = { c1: 0, c2: 50 };
    for (const [id, lastFetchedAt] of Object.entries(channels)) {
      await save(database, newRecord<MyChannelModel>(database, 'MyChannel', { id, lastFetchedAt }));
    }
    const fetchedAt = () => column('select last_fetched_at from MyChannel order by id');
    const unsent = (create_at: number) => apiPost(`u1:${create_at}`, { pending_post_id: `u1:${create_at}`, create_at });
    const other = apiPost('other', { channel_id: 'c2' });
    for (const post of [unsent(90), unsent(98), other])
      await store([post], { actionType: 'RECEIVED_NEW', order: [post.id] });
    // Unsent posts don't count as a first message, and `c2` already has a time, so neither value
    // moves.
    expect(await fetchedAt()).toEqual(['0', '50']);
    await receive('RECEIVED_NEW', 100);
    await receive('RECEIVED_NEW', 151);
    // The message at 100 sets `c1` to 90, the time of the earliest unsent post. The one at 151
    // finds a value above 0 and leaves it.
    expect(await fetchedAt()).toEqual(['90', '50']);
  });
});

test('the stretch of a thread widens to its replies, whatever lies between', async () => {
  const reply = (create_at: number, root_id = 'p1') => apiPost(`${root_id}${create_at}`, { create_at, root_id });
  const stretches = () => column('select root_id, earliest, latest from PostsInThread order by root_id');
  await store([apiPost('p1', { create_at: 10 }), reply(150), reply(180), reply(5, 'p2')], {
    actionType: 'RECEIVED_SINCE',
  });
  // The root at 10 has no `root_id` and doesn't count as a reply, so the stretch of `p1` starts at
  // 150.
  expect(await stretches()).toEqual(['p1 150 180', 'p2 5 5']);
  await store([reply(300)], { actionType: 'RECEIVED_IN_THREAD' });
  await store([reply(900), reply(120)], { actionType: 'RECEIVED_AROUND' });
  await store([{ ...reply(120), update_at: 400 }], { actionType: 'RECEIVED_NEW' }); // an edit
  // Only the reply at 300 widened the stretch. Those at 900 and 120 came from around some post,
  // which doesn't show that the replies between are stored, and the edit of 120 created no row.
  expect(await stretches()).toEqual(['p1 150 300', 'p2 5 5']);
});

test('a channel and each of its threads have one draft, which is stored as it comes', async () => {
  // Hides the imported `save` within this test. The intersection with `object` takes `undefined`
  // out of the type, so that it can serve as a list of arguments.
  const save = (...drafts: Parameters<typeof operator.handleDraft>[0]['drafts'] & object) =>
    operator.handleDraft({ drafts, prepareRecordsOnly: false });
  await save({ channel_id: 'c1', message: 'a', files: [file('f1', '')] }, { channel_id: 'c1', root_id: 'p1' });
  // A missing `root_id` and an empty one give the same key, so both are the channel's draft and
  // the later one wins. It has no files, and the stored `f1` isn't carried over.
  await save({ channel_id: 'c1', root_id: '', message: 'b' }, { channel_id: 'c1', message: 'c', update_at: 7 });
  expect(await rows('select root_id, message, files, metadata from Draft order by root_id')).toEqual([
    { root_id: '', message: 'c', files: '[]', metadata: '{}' },
    { root_id: 'p1', message: '', files: '[]', metadata: '{}' },
  ]);
});

test('nothing to store is logged', async () => {
  expect([await store([]), await operator.handleDraft({ drafts: undefined, prepareRecordsOnly: true })]).toEqual([
    [],
    [],
  ]);
  expect(logWarning).toHaveBeenCalledWith(
    'An empty or undefined "posts" array has been passed to the handlePosts method',
  );
});
