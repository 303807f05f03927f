import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { setCurrentChannelId } from '@/database/queries/system';
import { newChannel, newPost, newRecord, save } from '@/database/testing/test_database';
import { Channel } from './Channel';

vi.mock('@/utils/log');

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  server = await openTestServer();
  await save(server.database, newChannel(server.database, 'c1', { displayName: 'Boats' }));
  await setCurrentChannelId(server.operator, 'c1');
});
afterEach(() => server.close());

const show = () =>
  render(
    server.frame(
      <div style={{ display: 'flex', height: 800 }}>
        <Channel componentId="Channel" />
      </div>,
    ),
  );
const messages = () =>
  page
    .getByText(/^Message/)
    .elements()
    .map(({ textContent }) => textContent);

test('a channel is called empty only when the server has said so', async () => {
  const getPosts = vi.spyOn(server.client, 'getPosts').mockRejectedValueOnce(new Error('offline'));
  await show();
  await expect.element(page.getByText('Couldn’t load the messages')).toBeVisible();
  getPosts.mockResolvedValue({ order: [], posts: {} });
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.element(page.getByText('No messages yet')).toBeVisible();
});

test('the newest stretch shows, oldest first; collapsed threads keep their replies', async () => {
  const { database } = server;
  const post = (createAt: number, rootId = '') =>
    newPost(database, `p${createAt}`, { createAt, rootId, message: `Message ${createAt}` });
  const stretch = (earliest: number, latest: number) =>
    newRecord(database, 'PostsInChannel', `s${earliest}`, { channelId: 'c1', earliest, latest });
  await save(database, stretch(1, 1), stretch(5, 7), post(1), post(7), post(5), post(6, 'p5'));
  await show();
  await expect.poll(messages).toEqual(['Message 5', 'Message 6', 'Message 7']);
  await server.setConfig({ CollapsedThreads: 'always_on', Version: '9.0.0' });
  await save(database, post(8));
  await expect.poll(messages).toEqual(['Message 5', 'Message 7', 'Message 8']);
});
