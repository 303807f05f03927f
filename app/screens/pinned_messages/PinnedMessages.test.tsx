import { ConnectionError } from '@platform/http/connection_error';
import { DeviceEventEmitter } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { Events, Screens } from '@/constants';
import { apiChannel } from '@/database/testing/test_records';
import type { ApiPost } from '@/types/post';
import { PinnedMessages } from './PinnedMessages';

const { getServer, show } = openTestPostScreens({});
const EMPTY = 'No pinned messages yet';

const showScreen = () => show(<PinnedMessages componentId={Screens.PINNED_MESSAGES} channelId="c1" />);

test('the posts come newest first under their days, and the screen never says that there are none', async () => {
  const pinned = (id: string, day: number, hour: number) => {
    const create_at = new Date(2020, 4, day, hour).getTime();
    const post = { id, channel_id: 'c1', user_id: 'ann', root_id: '', type: '', is_pinned: true, delete_at: 0 };
    return { ...post, create_at, update_at: create_at, message: `Pin ${id}` } as ApiPost;
  };
  const posts = { a: pinned('a', 1, 9), b: pinned('b', 2, 9), c: pinned('c', 2, 10) };
  vi.spyOn(getServer().client, 'getPinnedPosts').mockResolvedValue({ order: ['a', 'c', 'b'], posts });
  const inView = vi.fn();
  const listener = DeviceEventEmitter.addListener(Events.ITEM_IN_VIEWPORT, inView);
  let saidEmpty = false;
  const watcher = new MutationObserver(() => {
    saidEmpty ||= document.body.textContent.includes(EMPTY);
  });
  watcher.observe(document.body, { childList: true, subtree: true });
  onTestFinished(() => {
    watcher.disconnect();
    listener.remove();
  });

  await showScreen();
  const lines = () =>
    page
      .getByText(/^(Pin|May) /)
      .elements()
      .map((line) => line.textContent);
  await expect.poll(lines).toEqual(['May 2, 2020', 'Pin c', 'Pin b', 'May 1, 2020', 'Pin a']);
  expect(saidEmpty).toBe(false);
  await expect.poll(() => inView.mock.lastCall?.[0]).toMatchObject({ 'PinnedMessages-a': true });
});

test('a server that is out of reach is told from one that fails, and from one without pinned messages', async () => {
  const lost = new ConnectionError('timeout', 'There was no answer');
  const fetch = vi.spyOn(getServer().client, 'getPinnedPosts').mockRejectedValue(lost);
  await showScreen();
  await expect.element(page.getByText('The server is not reachable')).toBeVisible();
  fetch.mockRejectedValue(new Error('broken'));
  await button('Retry').click();
  await expect.element(page.getByText('This couldn’t be loaded')).toBeVisible();
  fetch.mockResolvedValue({ order: [], posts: {} });
  await button('Retry').click();
  await expect.element(page.getByText(EMPTY)).toBeVisible();
});

test('a channel that gets another name gets it under the screen’s title, too', async () => {
  await show(<PinnedMessages componentId={Screens.HOME} channelId="c1" />);
  await expect.element(button('Retry')).toBeVisible();
  const ships = apiChannel('c1', { display_name: 'Ships', update_at: Date.now() });
  await getServer().operator.handleChannel({ channels: [ships], prepareRecordsOnly: false });
  await expect.element(page.getByText('Ships')).toBeVisible();
});
