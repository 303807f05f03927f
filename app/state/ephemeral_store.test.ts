/*
 * Exercises the one store that is put together from several modules: the order of events and
 * state, the separation of servers, times across a changed clock, and the reset. The store is
 * shared by all tests here, so each ends with `reset` and the real clock.
 */
import { DeviceEventEmitter } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { EphemeralStoreSingleton as store } from './ephemeral_store';
import { noteServerTime } from './server_clock';

const url = 'https://a.example';

afterEach(() => {
  store.reset();
  vi.useRealTimers();
});

test('listeners hear of loading posts before the state changes', () => {
  const heard: unknown[] = [];
  // Reads the flag inside the listener, which shows the state at the moment of the event: still
  // false at the start, still true at the stop.
  const { remove } = DeviceEventEmitter.addListener('LOADING_CHANNEL_POSTS', (payload) =>
    heard.push([payload, store.isLoadingMessagesForChannel(url, 'c1')]),
  );
  store.addLoadingMessagesForChannel(url, 'c1');
  expect(store.isLoadingMessagesForChannel(url, 'c1')).toBe(true);
  expect(store.isLoadingMessagesForChannel('https://b.example', 'c1')).toBe(false);
  store.stopLoadingMessagesForChannel(url, 'c1');
  remove();
  expect(heard).toEqual([
    [{ serverUrl: url, channelId: 'c1', value: true }, false],
    [{ serverUrl: url, channelId: 'c1', value: false }, true],
  ]);
});

// The subscriber gets false at once, and the change on the other server doesn't reach it.
test('whether other teams can be joined is told at once and from then on', () => {
  const heard: boolean[] = [];
  store.observeCanJoinOtherTeams(url).subscribe((value) => heard.push(value));
  store.setCanJoinOtherTeams('https://b.example', true);
  store.setCanJoinOtherTeams(url, true);
  expect(heard).toEqual([false, true]);
});

// The offsets are in milliseconds. In the first row the clock is right and then goes back an hour;
// in the second it is an hour slow and then put right.
test.each([
  ['back', 0, -3_600_000],
  ['forward', -3_600_000, 0],
])('what comes after the user has opened a channel isn’t from before, also if the clock is put %s', (_, from, to) => {
  const now = Date.now();
  // Only `Date` is faked. `performance.now()` runs on, and `isFromBeforeLook` needs it to tell how
  // long ago the look was.
  vi.useFakeTimers({ toFake: ['Date'], now: now + from });
  noteServerTime(url, now, { askedAt: now + from });
  store.noteLookAtChannel();
  vi.setSystemTime(now + to);
  noteServerTime(url, now); // a message tells only that it isn't earlier
  // Two seconds either way leave room for the real time that the test takes.
  expect([-2000, 2000].map((ms) => store.isFromBeforeLook(url, now + ms))).toEqual([true, false]);
});

// The second call doesn't mention `deleted`, so it must add to what is known of the post and not
// replace it.
test('a post that is gone stays so, whatever is told of it afterwards', () => {
  store.addPostChange(url, 'p1', { deleted: true });
  store.addPostChange(url, 'p1');
  expect(store.getPostChangeSince(url, 'p1', 0)).toMatchObject({ deleted: true });
});

test('a reset forgets everything', () => {
  store.noticeShown.add('notice');
  store.addSwitchingToChannel('c1');
  store.setCurrentThreadId('p1');
  store.addPostChange(url, 'p1');
  store.reset();
  // `reset` assigns a new set to `noticeShown`, so it has to be read from the store again; a
  // reference from before would keep the notice.
  expect([store.noticeShown.size, store.isSwitchingToChannel('c1')]).toEqual([0, false]);
  expect([store.getCurrentThreadId(), store.getPostChangeSince(url, 'p1', 0)]).toEqual(['', undefined]);
});
