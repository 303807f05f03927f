import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ApiPost } from '@/types/post';
import { EphemeralStoreSingleton as store } from './ephemeral_store';

const url = 'https://a.example';
const edited = (update_at: number, edit_at = 0) => ({ id: 'p1', update_at, edit_at }) as ApiPost;
const event = () => store.getLastPostWebsocketEvent(url, 'p1');

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  store.reset();
});

test('the newest edit of a post is held for 30 seconds', () => {
  store.addEditingPost(url, edited(5, 5));
  vi.advanceTimersByTime(20_000);
  store.addEditingPost(url, edited(4, 4));
  expect(event()).toEqual({ deleted: false, post: edited(5, 5) });
  store.addEditingPost(url, edited(6)); // pinned: an update, no edit
  expect(event()).toEqual({ deleted: false, post: edited(6) });
  store.addEditingPost(url, edited(6, 5));
  vi.advanceTimersByTime(29_999);
  expect(event()).toEqual({ deleted: false, post: edited(6, 5) });
  expect(store.getLastPostWebsocketEvent('https://b.example', 'p1')).toBeUndefined();
  vi.advanceTimersByTime(1);
  expect(event()).toBeUndefined();
});

test('a deletion outweighs edits, and a second one does not prolong it', () => {
  store.addEditingPost(url, edited(5));
  store.addRemovingPost(url, 'p1');
  store.addEditingPost(url, edited(6));
  vi.advanceTimersByTime(20_000);
  store.addRemovingPost(url, 'p1');
  expect(event()).toEqual({ deleted: true });
  vi.advanceTimersByTime(10_000);
  expect(event()).toBeUndefined();
});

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
  store.creatingChannel = true;
  store.noticeShown.add('notice');
  store.addJoiningChannel('c1');
  store.setCurrentThreadId('p1');
  store.addRemovingPost(url, 'p1');
  store.reset();
  expect([store.creatingChannel, store.noticeShown.size, store.isJoiningChannel('c1')]).toEqual([false, 0, false]);
  expect([store.getCurrentThreadId(), event(), vi.getTimerCount()]).toEqual(['', undefined, 0]);
});
