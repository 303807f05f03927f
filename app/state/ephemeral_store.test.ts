import { DeviceEventEmitter } from 'react-native';
import { afterEach, expect, test } from 'vitest';
import { EphemeralStoreSingleton as store } from './ephemeral_store';

const url = 'https://a.example';

afterEach(() => store.reset());

test('listeners hear of loading posts before the state changes', () => {
  const heard: unknown[] = [];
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

test('whether other teams can be joined is told at once and from then on', () => {
  const heard: boolean[] = [];
  store.observeCanJoinOtherTeams(url).subscribe((value) => heard.push(value));
  store.setCanJoinOtherTeams('https://b.example', true);
  store.setCanJoinOtherTeams(url, true);
  expect(heard).toEqual([false, true]);
});

test('a reset forgets everything', () => {
  store.noticeShown.add('notice');
  store.addSwitchingToChannel('c1');
  store.setCurrentThreadId('p1');
  store.addPostChange(url, 'p1');
  store.reset();
  expect([store.noticeShown.size, store.isSwitchingToChannel('c1')]).toEqual([0, false]);
  expect([store.getCurrentThreadId(), store.getPostChangeSince(url, 'p1', 0)]).toEqual(['', undefined]);
});
