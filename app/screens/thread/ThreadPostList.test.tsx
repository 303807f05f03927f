import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { newChannel, newPost, newRecord, save, settle } from '@/database/testing/test_database';
import { ExtraKeyboardProvider } from '@/hooks/extra_keyboard';
import { setFetchingThreadState } from '@/state/fetching_thread';
import type { ApiPost } from '@/types/post';
import { ThreadPostList } from './ThreadPostList';

vi.mock('@/utils/log');

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  server = await openTestServer();
  await server.setConfig({ CollapsedThreads: 'always_on', Version: '9.0.0' });
});
afterEach(() => server.close());

const reply = (createAt: number) =>
  newPost(server.database, `p${createAt}`, { createAt, rootId: 'root', userId: 'me', message: `Reply ${createAt}` });

async function show() {
  const { database } = server;
  const root = newPost(database, 'root', { createAt: 1, userId: 'me', message: 'Who sails?' });
  await save(
    database,
    newChannel(database, 'c1', { teamId: 't1' }),
    newRecord(database, 'User', 'me', { username: 'ann' }),
    newRecord(database, 'Thread', 'root', { isFollowing: true }),
    newRecord(database, 'PostsInThread', 's', { rootId: 'root', earliest: 8, latest: 9 }),
    root,
    reply(8),
    reply(9),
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
  await expect.element(page.getByText('2 replies')).toBeVisible();
}

test('older replies come though the top was reached during a fetch, and though a request failed', async () => {
  const older = {
    id: 'p7',
    channel_id: 'c1',
    root_id: 'root',
    user_id: 'me',
    create_at: 7,
    delete_at: 0,
    message: 'Reply 7',
  };
  const getPostThread = vi
    .spyOn(server.client, 'getPostThread')
    .mockRejectedValueOnce(new Error('offline'))
    .mockResolvedValue({ order: ['p7'], posts: { p7: older as ApiPost } });
  setFetchingThreadState('root', true);
  await show();
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect(getPostThread).not.toHaveBeenCalled();
  setFetchingThreadState('root', false);
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.element(page.getByText('Reply 7')).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect(getPostThread.mock.calls.map(([, options]) => options?.fromPost)).toEqual(['p8', 'p8']);
});

test('a followed thread is read at once and with each new reply; the first reply has a header of its own', async () => {
  const markRead = vi.spyOn(server.client, 'markThreadAsRead').mockRejectedValue(new Error('offline'));
  await show();
  expect(page.getByTestId('post_header.display_name').elements()).toHaveLength(2);
  await save(server.database, reply(10));
  await expect.element(page.getByText('3 replies')).toBeVisible();
  await settle();
  expect(markRead).toHaveBeenCalledTimes(2);
});
