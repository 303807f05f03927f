import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { fetchPostThread } from '@/actions/remote/post';
import { resetThreadWalks } from '@/actions/remote/thread_walk';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import type { ThreadModel } from '@/database/models/thread';
import { newChannel, newPost, newRecord, save, settle } from '@/database/testing/test_database';
import { ExtraKeyboardProvider } from '@/hooks/extra_keyboard';
import { fetchingThreads, threadKey } from '@/state/fetching_thread';
import type { ApiPost } from '@/types/post';
import { setLogSink } from '@/utils/log';
import { ThreadPostList } from './ThreadPostList';

setLogSink(() => {}); // no server answers here

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  server = await openTestServer();
  await server.setConfig({ CollapsedThreads: 'always_on', Version: '9.0.0' });
});
afterEach(() => {
  resetThreadWalks();
  return server.close();
});

const reply = (createAt: number, userId = 'me') =>
  newPost(server.database, `p${createAt}`, { createAt, rootId: 'root', userId, message: `Reply ${createAt}` });

function pageWith(...times: number[]) {
  const place = { channel_id: 'c1', root_id: 'root', user_id: 'bob', delete_at: 0 };
  const posts = times.map(
    (time) => ({ ...place, id: `p${time}`, create_at: time, message: `Reply ${time}` }) as ApiPost,
  );
  return { order: posts.map(({ id }) => id), posts: Object.fromEntries(posts.map((post) => [post.id, post])) };
}

async function show(thread: Partial<ThreadModel> = {}, earliest = 8, replies = [reply(8), reply(9)]) {
  const { database } = server;
  const root = newPost(database, 'root', { createAt: 1, userId: 'me', message: 'Who sails?' });
  await save(
    database,
    newChannel(database, 'c1', { teamId: 't1' }),
    newRecord(database, 'User', { id: 'me', username: 'ann' }),
    newRecord(database, 'Thread', { id: 'root', isFollowing: true, ...thread }),
    ...(replies.length
      ? [newRecord(database, 'PostsInThread', { id: 's', rootId: 'root', earliest, latest: earliest + 1 })]
      : []),
    root,
    ...replies,
  );
  await render(
    server.frame(
      <div style={{ display: 'flex', height: 600 }}>
        <ExtraKeyboardProvider>
          <ThreadPostList rootPost={root} />
        </ExtraKeyboardProvider>
      </div>,
    ),
  );
  await expect.element(page.getByTestId('reverse_list')).toBeVisible();
}

async function changeThread(changes: Partial<ThreadModel>) {
  const [thread] = await server.database.get<ThreadModel>('Thread').query().fetch();
  thread?.prepareUpdate((row) => Object.assign(row, changes));
  if (thread) await save(server.database, thread);
}

test('older replies come though the top was reached during a fetch, and though a request failed', async () => {
  const getPostThread = vi
    .spyOn(server.client, 'getPostThread')
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue(pageWith(7));
  fetchingThreads.set(threadKey(SERVER, 'root'), true);
  await show();
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect(getPostThread).not.toHaveBeenCalled();
  fetchingThreads.set(threadKey(SERVER, 'root'), false);
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.element(page.getByText('Reply 7')).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect(getPostThread.mock.calls.map(([, options]) => options?.fromPost)).toEqual(['p8', 'p8']);
});

test('older replies come to the last one, though the server leaves some out of a page', async () => {
  vi.spyOn(server.client, 'getPostThread')
    .mockResolvedValueOnce({ ...pageWith(7), has_next: true })
    .mockResolvedValue(pageWith(6));
  await show();
  await expect.element(page.getByText('Reply 6')).toBeVisible();
});

test('older replies that couldn’t be fetched come with the next fetch of the thread that succeeds', async () => {
  const getPostThread = vi.spyOn(server.client, 'getPostThread').mockRejectedValue(new Error('offline'));
  await fetchPostThread(SERVER, 'root');
  await show();
  const retry = page.getByRole('button', { name: 'Retry' });
  await expect.element(retry).toBeVisible();
  getPostThread.mockImplementation(async (_, options) => (options?.fromPost ? pageWith(7) : pageWith(8, 9)));
  await fetchPostThread(SERVER, 'root');
  await expect.element(page.getByText('Reply 7')).toBeVisible();
  await expect.element(retry).not.toBeInTheDocument();
});

test('a followed thread is read at once and with each new reply; the first reply has a header of its own', async () => {
  const markRead = vi.spyOn(server.client, 'markThreadAsRead').mockRejectedValue(new Error('offline'));
  await show();
  await expect.poll(() => page.getByTestId('post_header.display_name').elements()).toHaveLength(2);
  await expect.poll(() => markRead.mock.calls.length).toBe(1);
  await save(server.database, reply(10));
  await expect.element(page.getByText('3 replies')).toBeVisible();
  await expect.poll(() => markRead.mock.calls.length).toBe(2);
});

test.each([
  ['the newest reply', 10],
  ['replies before the newest one', 9],
])('if %s couldn’t be fetched, the thread says so and stays unread until all are there', async (_what, lastReplyAt) => {
  const markRead = vi.spyOn(server.client, 'markThreadAsRead').mockRejectedValue(new Error('offline'));
  const getPostThread = vi.spyOn(server.client, 'getPostThread').mockRejectedValue(new Error('offline'));
  await fetchPostThread(SERVER, 'root');
  await save(server.database, reply(7, 'bob'));
  await show({ lastReplyAt, viewedAt: 6, unreadReplies: 70 }, 7);
  await new Promise((resolve) => setTimeout(resolve, 1000));
  expect(markRead).not.toHaveBeenCalled();
  await expect.element(page.getByRole('button', { name: /new messages/ })).not.toBeInTheDocument(); // none is above

  // With an own answer, the newest reply is there, and the server counts none as new.
  await changeThread({ unreadReplies: 0, lastReplyAt: 11 });
  await save(server.database, reply(11));
  await expect.element(page.getByText('Reply 11')).toBeVisible();
  await settle();
  expect([page.getByRole('alert').elements().length, markRead.mock.calls.length]).toEqual([2, 0]); // one at each end

  getPostThread.mockImplementation(async (_, options) => (options?.fromPost ? { order: [], posts: {} } : pageWith(10)));
  await page.getByRole('button', { name: 'Retry' }).last().click();
  await expect.element(page.getByText('Reply 10')).toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await expect.poll(() => markRead.mock.calls.length).toBeGreaterThan(0);
});

test.each([
  ['lacks replies that were read on another device', 2, 70, 1],
  ['is whole', 2, 2, 0],
  ['has its newest page', 60, 200, 0],
])('a thread that can’t be fetched and %s', async (_what, stored, replyCount, alerts) => {
  vi.spyOn(server.client, 'markThreadAsRead').mockRejectedValue(new Error('offline'));
  const getPostThread = vi.spyOn(server.client, 'getPostThread').mockRejectedValue(new Error('offline'));
  await fetchPostThread(SERVER, 'root');
  getPostThread.mockResolvedValue({ order: [], posts: {} }); // or it would say so at the top, too
  const replies = Array.from({ length: stored }, (_, index) => reply(8 + index, 'bob'));
  await show({ replyCount, lastReplyAt: 7 + stored, viewedAt: 7 + stored }, 8, replies);
  await settle();
  expect(page.getByRole('alert').elements()).toHaveLength(alerts);
});

test('a reply that arrives is none that is missing, though the thread couldn’t be fetched', async () => {
  const markRead = vi.spyOn(server.client, 'markThreadAsRead').mockRejectedValue(new Error('offline'));
  vi.spyOn(server.client, 'getPostThread').mockRejectedValue(new Error('offline'));
  await fetchPostThread(SERVER, 'root');
  await show();
  await expect.poll(() => markRead.mock.calls.length).toBe(1);
  await changeThread({ unreadReplies: 1, lastReplyAt: 10 });
  await settle();
  await save(server.database, reply(10, 'bob'));
  await expect.poll(() => markRead.mock.calls.length).toBe(2);
});

test.each([
  ['is older than what is stored of its channel', 2, 1],
  ['lies in what is stored of its channel', 1, 0],
])(
  'a message without replies that %s, while threads aren’t collapsed and the server is away',
  async (_where, earliest, alerts) => {
    vi.spyOn(server.client, 'getPostThread').mockRejectedValue(new Error('offline'));
    await server.setConfig({ CollapsedThreads: 'disabled', Version: '9.0.0' });
    await save(
      server.database,
      newRecord(server.database, 'PostsInChannel', { id: 's', channelId: 'c1', earliest, latest: 9 }),
    );
    await fetchPostThread(SERVER, 'root');
    await show({}, 0, []);
    await settle();
    expect(page.getByRole('alert').elements()).toHaveLength(alerts);
  },
);

test('the banner counts what was unread, however soon the server has marked it read', async () => {
  vi.spyOn(server.client, 'markThreadAsRead').mockResolvedValue({ status: 'OK' } as never);
  const later = Array.from({ length: 40 }, (_, index) => reply(10 + index, 'bob'));
  await save(server.database, ...later);
  await show({ viewedAt: 9 });
  await expect.element(page.getByRole('button', { name: /^\d+ new messages$/ })).toBeInViewport();
});

test('the banner also counts new replies that are still missing, and one press leads to the first of them', async () => {
  vi.spyOn(server.client, 'markThreadAsRead').mockResolvedValue({ status: 'OK' } as never);
  // Replies 201 to 400 are new, and the newest 60 are there.
  const getPostThread = vi.spyOn(server.client, 'getPostThread');
  getPostThread.mockImplementation(async (_, { fromCreateAt = 0 } = {}) =>
    pageWith(...Array.from({ length: 60 }, (_, index) => fromCreateAt - 60 + index)),
  );
  await save(server.database, ...Array.from({ length: 60 }, (_, index) => reply(341 + index, 'bob')));
  await show({ viewedAt: 200, unreadReplies: 200 }, 341);
  const banner = page.getByRole('button', { name: /^1[5-9]\d new messages$/ });
  await expect.element(banner).toBeInViewport();
  await new Promise((resolve) => setTimeout(resolve, 1500));
  expect(getPostThread).toHaveBeenCalledTimes(1); // the top is far now
  await banner.click();
  await expect.element(page.getByText('Reply 201', { exact: true }), { timeout: 10_000 }).toBeInViewport();
});

test('whoever comes back to a thread sees how many replies came meanwhile, though not all at once', async () => {
  vi.spyOn(server.client, 'markThreadAsRead').mockResolvedValue({ status: 'OK' } as never);
  await show({ viewedAt: 1, lastViewedAt: 9 });
  await settle();
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange'));
  const later = Array.from({ length: 40 }, (_, index) => reply(10 + index, 'bob'));
  await save(server.database, ...later.slice(0, 5));
  await settle();
  visibility.mockRestore();
  document.dispatchEvent(new Event('visibilitychange'));
  await settle();
  await save(server.database, ...later.slice(5));
  await settle();
  await expect.element(page.getByRole('button', { name: /^\d+ new messages$/ })).toBeInViewport();
});
