/*
 * Renders the whole channel screen against a test database and switches channels by writing the
 * current channel's id, as the app's state would. The tests cover the notice for group messages,
 * when a channel counts as looked at, and whether reading ahead makes the posts available without
 * a wait.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { observeChannelHistory } from '@/components/post_list/channel_history';
import { openTestPostScreens } from '@/components/testing/test_post_screens';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { newChannel, newPost, newRecord, save } from '@/database/testing/test_database';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { Channel } from './Channel';
import { readChannelAhead } from './read_ahead';

const { getServer, show } = openTestPostScreens({});

test('who goes from a channel to a group message beside the list is told how those notify', async () => {
  const { database, operator, setConfig } = getServer();
  await setConfig({ Version: '10.5.0' });
  const open = newChannel(database, 'open', { displayName: 'Boats', teamId: 't1', type: 'O' });
  await save(database, open, newChannel(database, 'group', { displayName: 'ann, cleo', type: 'G' }));
  await setCurrentChannelId(operator, 'open');
  await show(<Channel componentId="Home" isTabletView />);
  await expect.element(page.getByText('Boats').first()).toBeVisible();
  await setCurrentChannelId(operator, 'group');
  await expect.element(page.getByText('Updates to Group Messages')).toBeVisible();
});

test('who is shown a channel that they didn’t open has looked at it since then; the gap before another isn’t looked at', async () => {
  const { database, operator } = getServer();
  await save(database, newChannel(database, 'first', { displayName: 'Boats', teamId: 't1', type: 'O' }));
  await setCurrentChannelId(operator, 'first');
  // One millisecond back, so that a look within the current millisecond is still later than this.
  const before = Date.now() - 1;
  const isMissed = () => EphemeralStoreSingleton.isFromBeforeLook('', before);
  expect(isMissed()).toBe(false);
  await show(<Channel componentId="Home" isTabletView />);
  await expect.poll(isMissed).toBe(true);

  // Spied on only now, so that the look noted by the first showing isn't counted.
  const look = vi.spyOn(EphemeralStoreSingleton, 'noteLookAtChannel');
  const name = page.getByText('Boats').first();
  await expect.element(name).toBeVisible();
  // An empty id stands for the gap between two channels.
  await setCurrentChannelId(operator, '');
  await expect.element(name).not.toBeInTheDocument();
  // Marks the return as a switch under way, unlike the first showing, so neither the gap nor the
  // return may note a look.
  EphemeralStoreSingleton.addSwitchingToChannel('first');
  await setCurrentChannelId(operator, 'first');
  await expect.element(name).toBeVisible();
  expect(look).not.toHaveBeenCalled();
});

test('a channel that was read ahead has its posts ready, however many are unread', async () => {
  const { database } = getServer();
  // `createAt` runs from 1 to 400, the same bounds as the stored range below.
  const posts = Array.from({ length: 400 }, (_, i) =>
    newPost(database, `u${i}`, { channelId: 'busy', createAt: i + 1 }),
  );
  const range = { id: 'busy', channelId: 'busy', earliest: 1, latest: 400 };
  const member = newRecord(database, 'MyChannel', { id: 'busy', messageCount: 400 });
  await save(database, newChannel(database, 'busy'), member, newRecord(database, 'PostsInChannel', range), ...posts);
  await readChannelAhead(database, 'busy');
  const shown = vi.fn();
  // Unsubscribes in the same statement, so only a value that is emitted synchronously on
  // subscribing can reach `shown`.
  observeChannelHistory(database, 'busy').subscribe(shown).unsubscribe();
  expect(shown).toHaveBeenCalledOnce();
});
