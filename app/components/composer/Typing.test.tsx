/*
 * Feeds typing events to the rendered line through the device's emitter and reads its text back.
 * The steps build on each other: the names that one leaves behind are the start of the next, so
 * their order matters.
 */
import { DeviceEventEmitter } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { Events } from '@/constants';
import { Typing } from './Typing';

const tell = (event: string, userId: string, place = {}) =>
  DeviceEventEmitter.emit(event, { channelId: 'c1', userId, username: userId, now: 1, ...place });

test('names the first three who type here, and the last of them a little longer', async () => {
  const server = await openTestServer();
  onTestFinished(server.close);
  const { container } = await render(server.frame(<Typing channelId="c1" rootId="" />));
  const line = () => expect.poll(() => container.textContent);

  // Neither name may appear: eve types in a thread, fay in another channel.
  tell(Events.USER_TYPING, 'eve', { rootId: 'p1' });
  tell(Events.USER_TYPING, 'fay', { channelId: 'c2' });
  for (const name of ['ann', 'bob', 'cid', 'dan']) tell(Events.USER_TYPING, name);
  await line().toBe('ann, bob and cid are typing...');
  // Typing again moves ann behind dan, so the first three are now bob, cid and dan.
  tell(Events.USER_TYPING, 'ann');
  await line().toBe('bob, cid and dan are typing...');
  for (const name of ['bob', 'cid', 'dan']) tell(Events.USER_STOP_TYPING, name);
  await line().toBe('ann is typing...');

  // Faked before the stop event, so that the delay of 500 ms runs on the fake clock.
  // `requestAnimationFrame` stays real, or the wait for a frame below would not end.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  tell(Events.USER_STOP_TYPING, 'ann');
  await vi.advanceTimersByTimeAsync(499);
  await new Promise(requestAnimationFrame);
  const lingering = container.textContent;
  vi.advanceTimersByTime(1);
  vi.useRealTimers();
  expect(lingering).toBe('ann is typing...');
  await line().toBe('');
});
