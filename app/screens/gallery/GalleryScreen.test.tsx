import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { testItem } from '@/components/testing/test_downloads';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { apiUser } from '@/database/testing/test_records';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { GalleryScreen } from './GalleryScreen';

const { getServer } = openTestPostScreens({});

test('a recording that a search has found names its sender, and gets the captions of its post once the line is back', async () => {
  const { client, frame } = getServer();
  const connection = WebsocketManagerSingleton.getConnectedSubject(SERVER);
  connection.next('not_connected');
  const captions = [{ title: 'English', language: 'en', file_id: 'en1' }];
  const post = {
    id: 'p1',
    channel_id: 'c1',
    user_id: 'zoe',
    create_at: 1,
    delete_at: 0,
    message: '',
    props: { captions },
  };
  const getPost = vi.spyOn(client, 'getPost').mockRejectedValueOnce(new Error('No line'));
  getPost.mockResolvedValue(post as never);
  vi.spyOn(client, 'getProfilesByIds').mockResolvedValue([apiUser('zoe')]);
  const items = [testItem('v1', { type: 'video', authorId: 'zoe', postId: 'p1', channelId: 'c1', postProps: {} })];
  await render(
    frame(<GalleryScreen componentId="g" galleryIdentifier="g" hideActions={false} initialIndex={0} items={items} />),
  );
  await expect.poll(() => getPost.mock.settledResults.length).toBe(1);
  await expect.element(page.getByText('zoe')).toBeInTheDocument();
  await expect.element(button('Captions')).not.toBeInTheDocument();
  connection.next('connected');
  await expect.element(button('Captions')).toBeInTheDocument();
});
