/*
 * These tests run `Linking` and `InteractionManager` against stubbed browser globals, so no window
 * opens and no address is loaded. Because `Linking` keeps its state in the module, what one test
 * leaves there would reach the next unless it is reset in between.
 */
import { InteractionManager } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { alertQueue } from './alert';
import { Linking } from './linking';

afterEach(() => {
  vi.unstubAllGlobals();
  // Sets `initialTaken` back to false. Without it, each row after the first would get null from
  // its first call.
  Linking.reset();
});

test.each([
  ['http://localhost:8080/', null],
  ['http://localhost:8080/link?to=https%3A%2F%2Fchat.example.com%2Fteam', 'https://chat.example.com/team'],
  ['http://localhost:8080/link?to=web%2Bchat%3A%2F%2Fchat.example.com', 'https://chat.example.com'],
  ['https://app.example/link?to=https://app.example/auth/callback?VLAUTHTOKEN=theirs', null],
  ['https://app.example/link?to=web%2Bchat://app.example/auth/callback/../..?VLAUTHTOKEN=theirs', null],
  ['https://app.example/link?to=https://chat.example/auth/channels/x', 'https://chat.example/auth/channels/x'],
])('the app opened at %s was started by the link %s, once', async (href, link) => {
  vi.stubGlobal('location', { href });
  vi.stubGlobal('history', { state: null, replaceState: vi.fn() });
  expect([await Linking.getInitialURL(), await Linking.getInitialURL()]).toEqual([link, null]);
});

test('an address opens without a way back to the app, at another press where the browser wants one', async () => {
  const page = { opener: 'app', location: { href: '' } };
  const open = vi.fn((): typeof page | null => page);
  vi.stubGlobal('window', { open });
  // The space in front is trimmed before the address is checked and opened.
  await Linking.openURL(' https://example.com/a');
  expect(page).toEqual({ opener: null, location: { href: 'https://example.com/a' } });

  for (const answer of ['Cancel', 'Continue']) {
    // Only the next call gives null, which `openWindow` turns into a `NotAllowedError`. The call
    // after "Continue" gets `page` again.
    open.mockReturnValueOnce(null);
    const opening = Linking.openURL('https://example.com/late');
    await expect.poll(() => alertQueue.first()?.message).toBe('https://example.com/late');
    const alert = alertQueue.first();
    const button = alert?.buttons.find(({ text }) => text === answer);
    if (alert && button) alertQueue.answer(alert, button);
    await opening;
    // "Cancel" has to come first: the page then still has the address ending in "a" from the
    // opening above.
    expect(page.location.href).toBe(`https://example.com/${answer === 'Cancel' ? 'a' : 'late'}`);
  }
});

test.each([
  'www.example.com',
  '/team',
  'javascript:alert(1)',
  ' JavaScript:1',
  'data:text/html,a',
  'blob:x',
  'https://',
])('the address "%s" is not opened', (address) => expect(Linking.openURL(address)).rejects.toThrow("can't be opened"));

test('work put off runs once all movements are over, unless it is called off', async () => {
  const done: string[] = [];
  const handles = [InteractionManager.createInteractionHandle(), InteractionManager.createInteractionHandle()];
  const first = InteractionManager.runAfterInteractions(() => done.push('first'));
  InteractionManager.runAfterInteractions(() => done.push('never')).cancel();
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect(done).toEqual([]);
  for (const handle of handles) InteractionManager.clearInteractionHandle(handle);
  // Both tasks would start in the same loop, so "never" would be in `done` by now if `cancel` had
  // left it waiting.
  await first;
  expect(done).toEqual(['first']);
});
