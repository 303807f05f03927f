import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setLogSink } from '@/utils/log';
import { NavigationStoreSingleton as store } from './navigation_store';

beforeEach(() => {
  vi.useFakeTimers();
  store.reset();
  for (const id of ['Home', 'Channel']) store.addScreenToStack(id);
  store.addModalToStack('Settings');
  store.addScreenToStack('About');
});
afterEach(() => {
  vi.useRealTimers();
  setLogSink();
});

const screens = () => store.getScreensInStack().join(' ');
const modals = () => store.getModalsInStack().join(' ');

test.each([
  ['a screen shown again moves to the top', () => store.addScreenToStack('Channel'), 'Channel About Settings Home'],
  [
    'a modal shown again takes what was above it along',
    () => store.addModalToStack('Settings'),
    'Settings Channel Home',
  ],
  ['a closed modal takes what was above it along', () => store.removeModalFromStack('Settings'), 'Channel Home'],
  ['going back to a screen', () => store.popTo('Channel'), 'Channel Home'],
  ['going back to a screen that is not open', () => store.popTo('Thread'), 'About Settings Channel Home'],
])('%s', (_, change, expected) => {
  change();
  expect(screens()).toBe(expected);
});

test('modals end with the modal that they came from, and with the root', () => {
  store.addModalToStack('BottomSheet');
  expect(modals()).toBe('BottomSheet Settings');
  store.removeModalFromStack('Settings');
  expect(modals()).toBe('');
  store.addModalToStack('BottomSheet');
  store.clearScreensFromStack();
  expect(store.hasModalsOpened()).toBe(false);
});

test('followers hear which screen is visible, at once and from then on', () => {
  const seen: unknown[] = [];
  const subscription = store.getSubject().subscribe((id) => seen.push(id));
  store.removeScreenFromStack('About');
  store.removeScreenFromStack('About');
  store.reset();
  subscription.unsubscribe();
  expect(seen).toEqual(['About', 'Settings', undefined]);
});

test('whoever waits for a screen hears that it came, or that it never did', async () => {
  setLogSink(() => {});
  const isTop = store.waitUntilScreenIsTop('Thread');
  const isGone = store.waitUntilScreensIsRemoved('Settings');
  await vi.advanceTimersByTimeAsync(100);
  store.addScreenToStack('Thread');
  await vi.advanceTimersByTimeAsync(16);
  expect(await isTop).toBe(true);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await isGone).toBe(false);
});
