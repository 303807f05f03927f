import { Navigation } from '@platform/navigation/navigation';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setLogSink } from '@/utils/log';
import { NavigationStoreSingleton as store } from './navigation_store';

beforeEach(async () => {
  vi.useFakeTimers();
  await Navigation.setRoot({ name: 'Home' });
  await Navigation.push({ name: 'Channel' });
  await Navigation.showModal({ name: 'Settings' });
  await Navigation.push({ name: 'About' });
});
afterEach(() => {
  vi.useRealTimers();
  setLogSink();
  store.reset();
});

test.each<[string, () => unknown, string, string]>([
  ['a screen shown again', () => Navigation.push({ name: 'Channel' }), 'Channel About Settings Home', 'Settings'],
  ['a modal shown again', () => Navigation.showModal({ name: 'Settings' }), 'Settings Channel Home', 'Settings'],
  ['a modal pushed as a screen', () => Navigation.push({ name: 'Settings' }), 'Settings About Channel Home', 'About'],
  [
    'a screen shown as a modal',
    () => Navigation.showModal({ name: 'Channel' }),
    'Channel About Settings Home',
    'Channel Settings',
  ],
  ['a closed modal', () => Navigation.dismissModal(), 'Channel Home', ''],
  ['a step back', () => Navigation.goBack(), 'Settings Channel Home', 'Settings'],
  ['another root', () => Navigation.setRoot({ name: 'Server' }), 'Server', ''],
])('%s: which screens and modals are open', async (_, move, screens, modals) => {
  await move();
  expect(store.getScreensInStack().join(' ')).toBe(screens);
  expect(store.getModalsInStack().join(' ')).toBe(modals);
});

test('whoever follows the visible screen hears of each other one, once, until the end', async () => {
  const seen: (string | undefined)[] = [];
  const subscription = store.getSubject().subscribe((id) => seen.push(id));
  Navigation.setLocked('test', true);
  Navigation.setLocked('test', false);
  await Navigation.dismissModal();
  subscription.unsubscribe();
  await Navigation.push({ name: 'Thread' });
  expect(seen).toEqual(['About', 'Channel']);
});

test('whoever waits for a screen hears that it came, or that it never did', async () => {
  setLogSink(() => {});
  const isTop = store.waitUntilScreenIsTop('Thread');
  const isGone = store.waitUntilScreensIsRemoved('Settings');
  await vi.advanceTimersByTimeAsync(100);
  await Navigation.push({ name: 'Thread' });
  await vi.advanceTimersByTimeAsync(16);
  expect(await isTop).toBe(true);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await isGone).toBe(false);
});
