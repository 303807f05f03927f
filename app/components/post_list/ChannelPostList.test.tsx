/*
 * Runs the channel's list in a real browser, with a test database and a client whose requests are
 * replaced. A test saves records, renders the list by `show` or `open`, and waits for what
 * appears, because storage, requests and scrolling all take effect later. Unless a test says
 * otherwise, requests for the newest posts and reports of reading fail, and older pages are empty.
 * The list scrolls in reverse: a `scrollTop` of 0 is the newest post, and larger values lead to
 * older ones.
 */
import { Navigation, navigationView } from '@platform/navigation/navigation';
import { ScreenKeyContext } from '@platform/navigation/use_is_in_front';
import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, type MockInstance, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { fetchPostsForChannel } from '@/actions/remote/post';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { Events } from '@/constants';
import { toMilliseconds } from '@/constants/duration';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { PostModel } from '@/database/models/post';
import type { PostsInChannelModel } from '@/database/models/posts_in_channel';
import type { UserModel } from '@/database/models/user';
import { prepareAsDeleted } from '@/database/operator/post_deletion';
import { getMyChannel } from '@/database/queries/channel';
import { newChannel, newPost, newRecord, save, settle } from '@/database/testing/test_database';
import { ExtraKeyboardProvider } from '@/hooks/extra_keyboard';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { noteServerTime } from '@/state/server_clock';
import type { ApiPost, ApiPostList } from '@/types/post';
import { isTablet } from '@/utils/device';
import { setLogSink } from '@/utils/log';
import { ChannelPostList } from './ChannelPostList';
import { VIEWABILITY_CONFIG } from './list_items';

setLogSink(() => {}); // these tests have no server, so every request fails

let server: Awaited<ReturnType<typeof openTestServer>>;
let getPosts: MockInstance;
let getPostsBefore: MockInstance;
let viewMyChannel: MockInstance;

beforeEach(async () => {
  server = await openTestServer();
  const { client, database } = server;
  // Usernames differ from ids, so a text with `bob_x` shows that the user was looked up.
  const users = ['me', 'bob', 'cleo', 'dan'].map((id) => newRecord(database, 'User', { id, username: `${id}_x` }));
  await save(database, newChannel(database, 'c1'), ...users);
  getPosts = vi.spyOn(client, 'getPosts').mockRejectedValue(new Error('offline'));
  getPostsBefore = vi.spyOn(client, 'getPostsBefore').mockResolvedValue(pageOf([]));
  viewMyChannel = vi.spyOn(client, 'viewMyChannel').mockRejectedValue(new Error('offline'));
});
afterEach(() => {
  // This store is shared by the whole module, so what one test leaves in it would reach the next.
  EphemeralStoreSingleton.reset();
  return server.close();
});

/**
 * Both ends are included: `numbers(1, 3)` gives 1, 2 and 3.
 */
const numbers = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => from + index);
/**
 * One number serves as id, time and text: `post(5)` is `p5`, created at 5, and says `Message 5`. A
 * higher number thus means a newer post. `values` can replace any of these.
 */
const post = (number: number, values: Partial<PostModel> = {}) =>
  newPost(server.database, `p${number}`, { createAt: number, userId: 'bob', message: `Message ${number}`, ...values });

/**
 * Builds an answer of the server from ascending times. `order` lists the newest first, so it is
 * reversed: 91 to 100 become `p100` down to `p91`.
 */
function pageOf(times: number[], type = ''): ApiPostList {
  const posts = times.map((time) => {
    const message = `Message ${time}`;
    return { id: `p${time}`, channel_id: 'c1', user_id: 'bob', create_at: time, delete_at: 0, message, type };
  }) as ApiPost[];
  return { order: posts.map(({ id }) => id).reverse(), posts: Object.fromEntries(posts.map((one) => [one.id, one])) };
}

/**
 * Saves the membership and the posts, and opens the list. The posts form one stretch that reaches
 * from the first to the last, so they must be passed in ascending order. Without posts there is no
 * stretch either. Its id `s` lets tests fetch and change it later.
 */
async function show(posts: PostModel[], member: Partial<MyChannelModel> = {}) {
  const { database } = server;
  const range = { channelId: 'c1', earliest: posts[0]?.createAt, latest: posts.at(-1)?.createAt };
  const stretch = posts.length ? [newRecord(database, 'PostsInChannel', { id: 's', ...range })] : [];
  await save(database, newRecord(database, 'MyChannel', { id: 'c1', ...member }), ...stretch, ...posts);
  return open();
}

/**
 * Renders the list over whatever is stored, for tests that save their own records or show the list
 * a second time.
 */
async function open({ width = 390 } = {}) {
  const list = await render(
    server.frame(
      <div style={{ display: 'flex', height: 600, width }}>
        <ExtraKeyboardProvider>
          <ScreenKeyContext value={navigationView.display().screens[0]?.key}>
            <ChannelPostList channelId="c1" />
          </ScreenKeyContext>
        </ExtraKeyboardProvider>
      </div>,
    ),
  );
  await expect.element(page.getByTestId('reverse_list')).toBeVisible();
  return list;
}

const viewport = () => page.getByTestId('reverse_list').element();
/**
 * Without `exact`, `Message 1` would also match `Message 10`.
 */
const message = (number: number) => page.getByText(`Message ${number}`, { exact: true });
const button = (name: string | RegExp) => page.getByRole('button', { name });
const texts = () =>
  page
    .getByRole('article')
    .elements()
    .map(({ textContent }) => textContent);

/**
 * Older posts are rendered or loaded as the upper end comes near, so the target may not exist yet.
 * Each try scrolls on and looks again; `query` gives null for a missing element instead of
 * throwing, which keeps the wait going.
 */
const scrollUpTo = (locator: ReturnType<typeof message>) =>
  vi.waitUntil(
    () => {
      viewport().scrollTop += 1500;
      return locator.query();
    },
    { timeout: 15_000 },
  );

test('the newest stretch shows, oldest first; collapsed threads keep their replies', async () => {
  // Post 1 belongs to another stretch than the newest, which reaches from 5 to 7, so it must stay
  // hidden.
  await save(server.database, post(1), newRecord(server.database, 'PostsInChannel', { id: 'old', channelId: 'c1' }));
  await show([post(5), post(6, { rootId: 'p5' }), post(7)]);
  // The last character of a row is the number of its post, which is enough for single digits.
  const shown = () => texts().map((text) => text.at(-1));
  await expect.poll(shown).toEqual(['5', '6', '7']);
  await server.setConfig({ CollapsedThreads: 'always_on', Version: '9.0.0' });
  // Post 8 lies beyond the `latest` of 7 that the stretch has stored, and shows all the same. Post
  // 6 is a reply and disappears once threads are collapsed.
  await save(server.database, post(8));
  await expect.poll(shown).toEqual(['5', '7', '8']);
});

test('on a wide screen, too, the first picture has no gap above its posts', async () => {
  const text = 'Two lines on a phone, but only one on a tablet, which has room for more posts.';
  // The list is first shown at the width of a phone, where each text takes two lines. On the wide
  // screen rows are lower, so the same number of them would fill less of it.
  const list = await show(numbers(1, 60).map((number) => post(number, { message: text })));
  await list.unmount();
  await page.viewport(1100, 800);
  onTestFinished(() => page.viewport(414, 896));
  // The search begins before the list is opened and looks every millisecond, to catch the first
  // picture before later renders could fill a gap.
  const first = vi.waitUntil(() => page.getByRole('article').elements()[0]?.getBoundingClientRect(), {
    interval: 1,
    timeout: 10_000,
  });
  await open({ width: 770 });
  // The topmost row has to begin above the upper edge, so that the rows cover it.
  expect((await first).top).toBeLessThan(viewport().getBoundingClientRect().top);
});

test('history comes from the store, then from the server, also after a failure, and marks nothing read', async () => {
  getPostsBefore.mockRejectedValue(new Error('offline'));
  await show(numbers(101, 400).map((number) => post(number)));
  await expect.element(message(400)).toBeVisible();
  // All 300 posts in 6000 pixels would leave just 20 for each, so a lower height means that a part
  // of them is rendered.
  expect(viewport().scrollHeight).toBeLessThan(6000);

  await scrollUpTo(page.getByText('Couldn’t load the messages'));
  // The request starts from the oldest stored post, 101.
  expect(getPostsBefore.mock.calls[0]?.slice(0, 2)).toEqual(['c1', 'p101']);
  getPostsBefore.mockImplementation(async (_, before) => pageOf(before === 'p101' ? numbers(91, 100) : []));
  // At the upper end, scrolling further up changes nothing and sends no event. Moving back by 10
  // first makes the next attempt a real scroll.
  viewport().scrollTop -= 10;
  await scrollUpTo(message(91));
  await scrollUpTo(page.getByText(/^Welcome to/));
  await expect.element(page.getByRole('progressbar')).not.toBeInTheDocument();

  getPostsBefore.mockClear();
  // The beginning has been reached by now, so another scroll mustn't lead to another request.
  viewport().scrollTop -= 10;
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect(getPostsBefore).not.toHaveBeenCalled();
  expect(viewMyChannel).not.toHaveBeenCalled();
  // Going through the history reported nothing as read, but a new post does so, with a single
  // call.
  await save(server.database, post(401));
  await expect.poll(() => viewMyChannel.mock.calls.length).toBe(1);
});

test('what comes while another screen hides the list is read when one comes back', async () => {
  // The navigation is shared by the tests, so its screens have to be cleared even if this one
  // fails.
  onTestFinished(Navigation.reset);
  await Navigation.setRoot({ name: 'Channel' });
  await show([post(1)]);
  await Navigation.push({ name: 'Thread' });
  await expect.poll(() => viewMyChannel.mock.calls).toEqual([['']]);
  await save(server.database, post(2));
  await expect.element(message(2)).toBeVisible();
  // Post 2 is rendered, but behind the thread, so the call from the moment when the list was
  // hidden remains the only one until the thread is closed.
  expect(viewMyChannel).toHaveBeenCalledOnce();
  await Navigation.pop();
  await expect.poll(() => viewMyChannel.mock.lastCall).toEqual(['c1']);
});

test('old messages stay in view when the window becomes a tablet’s, where another screen shows the channel', async () => {
  const phone = await show(numbers(101, 400).map((number) => post(number)));
  await scrollUpTo(message(200));
  message(200).element().scrollIntoView({ block: 'center' });
  // A row has to stay in view for a minimum time before it counts as seen. Four times as long
  // leaves the list room to note its place.
  await new Promise((resolve) => setTimeout(resolve, 4 * VIEWABILITY_CONFIG.minimumViewTime));
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(1024, 768);
  await expect.poll(isTablet).toBe(true);
  // The list is really replaced by a new one, so the place has to be kept somewhere outside the
  // component.
  await phone.unmount();
  await open();
  await expect.element(message(200)).toBeInViewport();
});

test('posts that come while the server is told of the reading are told of together', async () => {
  let fail = (_error: Error) => {};
  // Keeps the first report pending until `fail` is called, so that three posts can come in the
  // meantime.
  viewMyChannel.mockReturnValueOnce(new Promise((_, reject) => (fail = reject)));
  await show([post(1)]);
  // The stored range has to grow with each post, so its record is fetched here and updated in the
  // same save.
  const stretch = await server.database.get<PostsInChannelModel>('PostsInChannel').find('s');
  for (const number of [2, 3, 4]) {
    await save(
      server.database,
      post(number),
      stretch.prepareUpdate((row) => {
        row.latest = number;
      }),
    );
    await expect.element(message(number)).toBeVisible();
  }
  expect(viewMyChannel).toHaveBeenCalledOnce();
  fail(new Error('offline'));
  // Three posts came during the first report, yet they cause one more call: two in all, not four.
  await expect.poll(() => viewMyChannel.mock.calls.length).toBe(2);
});

test('an empty list says that it couldn’t be loaded, and goes on past pages of hidden posts', async () => {
  await show([]);
  await expect.element(button('Retry')).toBeVisible();
  // Hides the messages about joining and leaving, so a page that holds nothing else adds no row.
  const noJoins = { category: 'advanced_settings', name: 'join_leave', value: 'false' };
  await save(server.database, newRecord(server.database, 'Preference', { id: 'joins', ...noJoins }));
  // The keys are the posts that a request starts from. Before `p9` comes 8, and before `p8` comes
  // 7. Both 9 and 8 are hidden, so the list has to ask on until the third page before it can show
  // a message.
  const pages: Record<string, ApiPostList> = { p9: pageOf([8], 'system_join_channel'), p8: pageOf([7]) };
  getPosts.mockResolvedValue({ ...pageOf([9], 'system_join_channel'), prev_post_id: 'p8' });
  getPostsBefore.mockImplementation(async (_, before) => pages[before] ?? pageOf([]));
  await button('Retry').click();
  await expect.element(message(7)).toBeVisible();
});

test('a channel that was empty and now can’t be opened asks again on Retry', async () => {
  await save(server.database, newRecord(server.database, 'MyChannel', { id: 'c1' }));
  getPosts.mockResolvedValueOnce(pageOf([]));
  // The first answer is an empty channel. The second request then fails, because the prepared
  // answer was good for one call, and the list must offer Retry instead of presenting the channel
  // as empty.
  await fetchPostsForChannel(SERVER, 'c1');
  await fetchPostsForChannel(SERVER, 'c1');
  await open();
  getPosts.mockResolvedValue(pageOf([9]));
  await button('Retry').click();
  await expect.element(message(9)).toBeVisible();
});

test('a channel that couldn’t be opened says so without a second try, and loads when the connection is back', async () => {
  await fetchPostsForChannel(SERVER, 'c1');
  await show([]);
  await expect.element(button('Retry')).toBeVisible();
  // The request that failed before the list was opened is the only one so far: the list relies on
  // its outcome and doesn't ask by itself.
  expect(getPosts).toHaveBeenCalledOnce();

  getPosts.mockResolvedValue(pageOf([9]));
  WebsocketManagerSingleton.getConnectedSubject(SERVER).next('connected');
  await expect.element(message(9)).toBeVisible();
  await expect.element(button('Retry')).not.toBeInTheDocument();
});

test('a few stored posts aren’t the channel’s beginning until the server says so, but then at once, offline too', async () => {
  let answer = (_page: ApiPostList) => {};
  // The answer is held back, to look at the list while it isn't known whether there are older
  // posts.
  getPosts.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  // A request for older posts never ends in this test, so what happens below can't come from it.
  getPostsBefore.mockReturnValue(new Promise(() => {}));
  const list = await show([post(100)]);
  await expect.element(message(100)).toBeVisible();
  await expect.element(page.getByRole('progressbar')).toBeVisible();

  answer(pageOf([99, 100]));
  await expect.element(message(99)).toBeVisible();
  await expect.element(page.getByRole('progressbar')).not.toBeInTheDocument();

  await list.unmount();
  getPostsBefore.mockClear(); // on a busy device the list may have asked before it heard that there are no older ones
  EphemeralStoreSingleton.reset(); // as a new start does
  await open();
  await expect.element(page.getByText(/^Welcome to/)).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve, 700)); // time for what mustn't happen
  await expect.element(button('Retry')).not.toBeInTheDocument();
  // Still one request after both openings, and none for older posts. What the first answer told
  // about the beginning thus has to outlast the emptied store.
  expect([getPosts.mock.calls.length, getPostsBefore.mock.calls.length]).toEqual([1, 0]);
});

test.each([
  ['with a few messages', [9, 10]],
  ['without messages', []],
])('a channel %s shows its beginning after the one request that was made when it opened', async (_, times) => {
  await save(server.database, newRecord(server.database, 'MyChannel', { id: 'c1' }));
  getPosts.mockResolvedValue(pageOf(times));
  // The request is over before the list is rendered, which then has to use its result instead of
  // asking again.
  await fetchPostsForChannel(SERVER, 'c1');
  await open();
  await expect.element(page.getByText(/^Welcome to/)).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve, 700)); // time for what mustn't happen
  expect([getPosts.mock.calls.length, getPostsBefore.mock.calls.length]).toEqual([1, 0]);
});

test.each([
  ['was deleted', '', { delete_at: 950, update_at: 950 }],
  ['only this user sees', 'system_ephemeral', {}],
])('a channel shows its messages, though its first event was about one that %s', async (_, type, change) => {
  await save(server.database, newRecord(server.database, 'MyChannel', { id: 'c1' }));
  const posts = Object.values(pageOf([900], type).posts);
  // Leaves post 900 as the one thing that the device has of this channel, before anything of its
  // history has been fetched.
  await server.operator.handlePosts({ actionType: 'RECEIVED_NEW', order: ['p900'], posts, prepareRecordsOnly: false });
  await server.operator.handlePosts({
    actionType: '',
    posts: posts.map((one) => ({ ...one, ...change })),
    prepareRecordsOnly: false,
  });
  // Whoever asks for what came since post 900 gets this empty page. Messages 1 and 2 are in the
  // answer of `getPosts` alone, so they show only if the channel is loaded as one that hasn't been
  // opened.
  vi.spyOn(server.client, 'getPostsSince').mockResolvedValue(pageOf([]));
  getPosts.mockResolvedValue(pageOf([1, 2]));
  await fetchPostsForChannel(SERVER, 'c1');
  await open();
  await expect.element(message(2)).toBeVisible();
  await expect.element(page.getByText(/^Welcome to/)).toBeVisible();
});

/** The wheel stops the list's own way back to the end, as it does for a person. */
function scrollAway() {
  viewport().dispatchEvent(new WheelEvent('wheel'));
  viewport().scrollTop = 400;
}

test('bringing the newest message into view doesn’t push the list up', async () => {
  await show(numbers(1, 60).map((number) => post(number)));
  await expect.element(message(60)).toBeVisible();
  message(60).element().scrollIntoView({ block: 'start' });
  // `scrollIntoView` also scrolls the elements around the viewport where it can, so the parent has
  // to be checked too.
  expect(viewport().parentElement?.scrollTop).toBe(0);
});

test('the way back to the end tells only of posts that came while one was away', async () => {
  await show(numbers(1, 60).map((number) => post(number)));
  // Comes while the list is at its end, so it has been seen and mustn't count as new after
  // scrolling away.
  await save(server.database, post(61));
  await expect.element(message(61)).toBeVisible();
  scrollAway();
  await expect.element(button('Go to the newest message')).toBeInViewport();
  // The user's own post doesn't turn the button into `New messages`, but the next one, by somebody
  // else, does.
  await save(server.database, post(62, { userId: 'me' }));
  await expect.element(message(62)).toBeInTheDocument();
  await expect.element(button('Go to the newest message')).toBeInViewport();
  await save(server.database, post(63));
  await button('New messages').click();
  await expect.poll(() => viewport().scrollTop).toBe(0);
  await expect.element(button('New messages')).not.toBeInTheDocument();
  // A scroll event only comes with the next frame, and then tells of the last position alone.
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

  scrollAway();
  await expect.element(button('Go to the newest message')).toBeInViewport();
  await save(server.database, post(64, { userId: 'me', type: 'system_ephemeral' })); // an integration's answer
  await expect.element(button('New messages')).toBeInViewport();
  // The list can also be sent to its end from outside, by an event that names the screen.
  DeviceEventEmitter.emit(Events.POST_LIST_SCROLL_TO_BOTTOM, 'Channel');
  await expect.poll(() => viewport().scrollTop).toBe(0);
});

test('screen readers are told what somebody else writes now, but no missed, own or system message', async () => {
  const now = Date.now();
  await show([post(1)]);
  await expect.element(message(1)).toBeVisible();
  // Arrives while the list is open, but its time of 2 milliseconds after 1970 marks it as a missed
  // message, so it isn't read out.
  await save(server.database, post(2));
  await expect.element(message(2)).toBeVisible();
  // One of these three is announced: the second is the user's own, and the third a system message.
  // The Markdown of the first is removed.
  await save(
    server.database,
    post(now, { message: '**Ahoy**' }),
    post(now + 1, { message: 'Mine', userId: 'me' }),
    post(now + 2, { message: 'Header', type: 'system_header_change' }),
  );
  await expect.poll(() => page.getByRole('log').first().element().textContent).toBe('bob_x: Ahoy\n');
  await save(server.database, post(now + 3, { message: 'Ahoy' }));
  // The same words again have to add a line of their own, or a screen reader would have no change
  // to read.
  await expect.poll(() => page.getByRole('log').first().element().textContent).toBe('bob_x: Ahoy\nbob_x: Ahoy\n');
  await save(server.database, post(now + 4, { message: '', props: { attachments: [{ fallback: 'Wind 7' }] } }));
  await expect.poll(() => page.getByRole('log').first().element().textContent).toMatch(/\nbob_x: Wind 7\n$/);
  // `Wind 8 ` has 7 characters, so 9000 of them make 63,000. The pattern below allows 17,000 after
  // the first `Wind 8`, which means that the text has to be shortened. Its `s` flag lets the dot
  // match the final line break.
  await save(
    server.database,
    post(now + 5, { message: '', props: { attachments: [{ text: 'Wind 8 '.repeat(9000) }] } }),
  );
  await expect.poll(() => page.getByRole('log').first().element().textContent).toMatch(/\nbob_x: Wind 8.{1,17000}$/s);
});

test('screen readers hear of each message that couldn’t be sent', async () => {
  await show([post(1)]);
  await expect.element(message(1)).toBeVisible();
  for (const _ of [1, 2]) DeviceEventEmitter.emit(Events.MESSAGE_FAILED);
  // Found by its text, because the first log is the one for new messages.
  const log = page.getByRole('log').filter({ hasText: 'not sent' });
  await expect.poll(() => log.element().textContent).toBe('Message not sent\nMessage not sent\n');
});

test('screen readers hear of new messages too where the device’s clock is ahead of the server’s', async () => {
  // The server's time is set ten minutes behind the device's. By the device's own clock a post
  // from just now would look ten minutes old, and might be taken for a missed one.
  const now = Date.now() - toMilliseconds({ minutes: 10 });
  const askedAt = Date.now();
  // The noted time outlives the test, so the difference is set back to none.
  onTestFinished(() => noteServerTime(SERVER, Date.now(), { askedAt: Date.now() }));
  await show([post(1)]);
  await expect.element(message(1)).toBeVisible();
  noteServerTime(SERVER, now, { askedAt });
  // The first post is already deleted when it arrives and mustn't be read out, though it is as
  // recent as the other.
  await save(server.database, post(now - 1, { deleteAt: now }), post(now, { message: 'Ahoy' }));
  await expect.poll(() => page.getByRole('log').first().element().textContent).toBe('bob_x: Ahoy\n');
});

test.each([
  ['at once', false],
  ['after it was told of their deletion', true],
])('a list whose posts the device has deleted %s asks the server for them', async (_, isTold) => {
  // The first answer confirms what is stored. The second has post 2 in addition, so its appearance
  // proves that the list asked again.
  getPosts.mockResolvedValueOnce(pageOf([1])).mockResolvedValueOnce(pageOf([1, 2]));
  await show([post(1)]);
  await expect.element(page.getByText(/^Welcome to/)).toBeVisible();
  const { database } = server;
  const stretch = await database.get<PostsInChannelModel>('PostsInChannel').find('s');
  const old = await database.get<PostModel>('Post').find('p1');
  if (isTold) {
    // A post that is marked as deleted keeps its row, with a note in place of the text, until its
    // record is removed below.
    await save(database, prepareAsDeleted(old));
    await expect.element(page.getByText('(message deleted)')).toBeVisible();
  }
  // The post and its stretch go in one save, which leaves the list without anything to show.
  await save(database, old.prepareDestroyPermanently(), stretch.prepareDestroyPermanently());
  await expect.element(message(2)).toBeVisible();
  await expect.element(page.getByRole('progressbar')).not.toBeInTheDocument();
});

test('a list shows its beginning whose only post is deleted while the server is asked', async () => {
  let answer = (_: ApiPostList) => {};
  const first = new Promise<ApiPostList>((resolve) => {
    answer = resolve;
  });
  // The request is already on its way when the post is deleted, so its answer will still contain
  // it.
  getPosts.mockReturnValueOnce(first).mockResolvedValue(pageOf([]));
  await show([post(1)]);
  await expect.poll(() => getPosts.mock.calls.length).toBe(1);
  const { database } = server;
  const old = await database.get<PostModel>('Post').find('p1');
  // Records the deletion for this server, so that the late answer can't bring the post back.
  EphemeralStoreSingleton.addPostChange(SERVER, 'p1', { deleted: true });
  await save(database, old.prepareDestroyPermanently());
  await expect.element(message(1)).not.toBeInTheDocument();
  answer(pageOf([1]));
  await expect.element(page.getByText(/^Welcome to/)).toBeVisible();
});

test('the banner counts the unread posts above the screen, and leads to the first', async () => {
  // Posts 51 to 150 are unread, which makes 100. Those on screen don't count as above it, so the
  // banner starts lower than that.
  await show(
    numbers(1, 150).map((number) => post(number)),
    { viewedAt: 50, messageCount: 100 },
  );
  const banner = button(/^\d+ new messages$/);
  await expect.element(banner).toBeInViewport();
  // The button's text may begin with something else than the count, so all that comes before the
  // first digit is cut off.
  const count = () => Number.parseInt(banner.element().textContent.replace(/^\D+/, ''), 10);
  const first = count();
  expect(first).toBeGreaterThan(70);
  viewport().scrollTop = 600;
  await expect.poll(count).toBeLessThan(first);

  await banner.click();
  await expect.element(message(51)).toBeInViewport();
  await expect.element(banner).not.toBeInTheDocument();
  // With the first unread post reached, nothing is left to count, and the stored number has to
  // follow.
  await expect.poll(async () => (await getMyChannel(server.database, 'c1'))?.messageCount).toBe(0);
});

test('one press leads to the first unread post, however far up, unless the user scrolls meanwhile', async () => {
  const answers = vi.fn();
  // Works out each page from the id it is asked for: before `p501` with 60 per page come 441 to
  // 500. The lower end stops at 1.
  getPostsBefore.mockImplementation(async (_, id: string, { perPage }: { perPage: number }) => {
    const before = Number(id.slice(1));
    // Normally this returns undefined and the page comes at once. A test can let it return a
    // promise to hold the page back.
    await answers(before);
    return pageOf(numbers(Math.max(1, before - perPage), before - 1));
  });
  await show(
    numbers(501, 900).map((number) => post(number)),
    { viewedAt: 50, messageCount: 850 },
  );
  const banner = button(/^\d+ new messages$/);
  let answer = () => {};
  answers.mockReturnValueOnce(new Promise<void>((resolve) => (answer = resolve)));
  await banner.click();
  await expect.element(message(501)).toBeInViewport();
  await expect.poll(() => answers.mock.calls).toEqual([[501]]);
  // Stands for the user scrolling during the request. The older posts are still added when the
  // answer comes, but the list must stay at 501 instead of going on.
  viewport().dispatchEvent(new WheelEvent('wheel', { bubbles: true, deltaY: 1 }));
  answer();
  await expect.element(message(490)).toBeInTheDocument();
  await expect.element(message(501)).toBeInViewport();

  // The second press isn't interrupted and has to load all that is missing between 501 and 51.
  await banner.click();
  await expect.element(message(51)).toBeInViewport();
  await expect.element(banner).not.toBeInTheDocument();
});

test.each([
  ['goes on from the first unread post', false],
  ['stays in the field where they have begun to write meanwhile', true],
])('whoever presses the banner by a key %s', async (_, writes) => {
  let answer = () => {};
  const older = pageOf(numbers(1, 100));
  // Post 51 isn't stored, so the press has to wait for this page. That leaves time to move the
  // focus before the list arrives there.
  getPostsBefore.mockReturnValueOnce(new Promise((resolve) => (answer = () => resolve(older))));
  await show(
    numbers(101, 160).map((number) => post(number)),
    { viewedAt: 50, messageCount: 110 },
  );
  const banner = button(/^\d+ new messages$/);
  await expect.element(banner).toBeInViewport();
  banner.element().focus();
  await userEvent.keyboard('{Enter}');
  const field = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => field.remove());
  // Whoever is writing by now must keep the focus; otherwise it goes on to the first unread post.
  if (writes) field.focus();
  answer();
  await expect.element(message(51)).toBeInViewport();
  await new Promise((resolve) => setTimeout(resolve, 100)); // for what mustn't happen
  const first = page.getByRole('article').filter({ has: message(51) });
  await expect.element(writes ? page.elementLocator(field) : first).toHaveFocus();
});

test('files are also told of their place if less than half of their message is in view', async () => {
  const inView = new Promise<object>((resolve) => DeviceEventEmitter.addListener(Events.ITEM_IN_VIEWPORT, resolve));
  await show(numbers(1, 60).map((number) => post(number)));
  // The keys end with the post's id, so one that ends in `-p60` gives 60.
  const told = Object.keys(await inView).map((key) => Number(key.replace(/.*-p/, '')));
  expect(told).toContain(60);
  // The oldest post of those reported lies at the upper edge. It has to be among them although
  // less than half of it can be seen.
  const oldest = page.getByRole('article').filter({ has: message(Math.min(...told)) });
  await expect.element(oldest).not.toBeInViewport({ ratio: 0.5 });
});

test('the banner also counts what comes in one go while the newest posts are on screen', async () => {
  const inView = new Promise((resolve) => DeviceEventEmitter.addListener(Events.ITEM_IN_VIEWPORT, resolve));
  await show(
    numbers(1, 60).map((number) => post(number)),
    { viewedAt: 60 },
  );
  // The newest posts must have been seen before the others come, or the test would say nothing
  // about a list that is at its end.
  await inView;
  const member = await getMyChannel(server.database, 'c1');
  member?.prepareUpdate((row) => {
    row.messageCount = 40;
  });
  // The 40 posts and the count of 40 arrive in one save, as more than the screen can hold. Being
  // at the end mustn't mark them all as read.
  await save(server.database, ...numbers(61, 100).map((number) => post(number)), ...(member ? [member] : []));
  await expect.element(button(/^\d+ new messages$/)).toBeInViewport();
  expect(member?.messageCount).toBe(40);
});

test('on a new device the banner stays until what was read before has been loaded, and asks again for that', async () => {
  getPostsBefore.mockRejectedValue(new Error('offline'));
  // The user has read up to 50, so 51 to 121 are unread, which makes 71. The device has nothing
  // before 61, so ten of them are missing at first.
  await show(
    numbers(61, 121).map((number) => post(number)),
    { viewedAt: 50, messageCount: 71 },
  );
  const banner = button(/^\d+ new messages?$/);
  await banner.click();
  // Posts 51 to 60 couldn't be loaded, so the first unread one hasn't been reached and the banner
  // has to stay.
  await expect.element(button('11 new messages')).toBeInViewport();
  await expect.element(page.getByText('Couldn’t load the messages')).toBeInTheDocument();
  // The next request gets posts 1 to 60, and later ones an empty page.
  getPostsBefore.mockResolvedValue(pageOf([])).mockResolvedValueOnce(pageOf(numbers(1, 60)));
  await banner.click();
  await expect.element(message(51)).toBeInViewport();
  await expect.element(banner).not.toBeInTheDocument();
});

test('a channel that was marked unread by hand keeps its count, and has no banner', async () => {
  const inView = new Promise((resolve) => DeviceEventEmitter.addListener(Events.ITEM_IN_VIEWPORT, resolve));
  await show([post(1), post(2)], { viewedAt: 1, messageCount: 1, manuallyUnread: true });
  await inView;
  // By now the posts have been reported as seen and pending writes are done, so a count that was
  // wrongly cleared would show.
  await settle();
  expect((await getMyChannel(server.database, 'c1'))?.messageCount).toBe(1);
});

test('people who come and go share a row, with a sentence for each kind', async () => {
  // Completes the type, so that `join` becomes `system_join_channel`. `userId` is the person who
  // acted.
  const did = (
    number: number,
    type: string,
    { userId, props = {} }: { userId: string; props?: Record<string, unknown> },
  ) => post(number, { type: `system_${type}_channel`, userId, props });
  // `stranger` isn't a stored user and reads as `Someone`. The id 5 of the last post isn't a
  // string, so that post adds no sentence.
  await show([
    did(1, 'remove_from', { userId: 'bob', props: { removedUserId: 'dan' } }),
    did(2, 'remove_from', { userId: 'cleo', props: { removedUserId: 'stranger' } }),
    ...['bob', 'me', 'cleo'].map((userId, index) => did(3 + index, 'join', { userId })),
    did(6, 'add_to', { userId: 'me', props: { addedUsername: 'dan_x' } }),
    did(7, 'add_to', { userId: 'bob', props: { addedUserId: 5 } }),
  ]);
  const rest = '@dan_x added to the channel by you.Someone and @dan_x were removed from the channel.';
  // One article holds all seven posts. The user is named first as `You`, although theirs was the
  // second of the three joins.
  await expect.poll(texts).toEqual([expect.stringContaining(`You and 2 others joined the channel.${rest}`)]);
  await page.getByRole('link', { name: '2 others' }).click();
  await expect.poll(texts).toEqual([expect.stringContaining(`You, @cleo_x and @bob_x joined the channel.${rest}`)]);
});

test('date lines follow the turn of the day', async () => {
  // Starts one minute before midnight. Time runs on by itself, because waiting for the page
  // depends on it, and timing functions other than the two named here stay real.
  vi.useFakeTimers({ now: new Date(2026, 0, 1, 23, 59), shouldAdvanceTime: true, toFake: ['Date', 'setTimeout'] });
  try {
    await show([post(new Date(2025, 11, 30).getTime()), post(Date.now())]);
    await expect.element(page.getByText('Dec 30, 2025')).toBeVisible();
    await expect.element(page.getByText('Today')).toBeVisible();
    // 61 seconds after 23:59 is one second past midnight, so the post from `Today` becomes one
    // from `Yesterday`.
    await vi.advanceTimersByTimeAsync(61_000);
    await expect.element(page.getByText('Yesterday')).toBeVisible();
  } finally {
    // Has to happen even after a failure, as the tests that follow need the real clock.
    vi.useRealTimers();
  }
});

// The two zones are 25 hours apart, so their dates differ at any moment, and at least one of them
// isn't the date of the device.
test.each(['Pacific/Kiritimati', 'Pacific/Pago_Pago'])('“Today” is that of the user’s time zone: %s', async (zone) => {
  const me = await server.database.get<UserModel>('User').find('me');
  me.prepareUpdate((user) => {
    user.timezone = { useAutomaticTimezone: false, automaticTimezone: '', manualTimezone: zone };
  });
  await save(server.database, me);
  await show([post(Date.now())]);
  await expect.element(page.getByText('Today')).toBeVisible();
});
