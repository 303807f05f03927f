/*
 * Shows the snack bar through the navigation root in a browser, to check how long it stays, when
 * its undo action runs, where it stands and which events close it. Before each test a fresh home
 * screen becomes the root, and the test then opens the bar with the app's own functions. Timeouts
 * are faked while animation frames run for real, so a test moves the clock by hand to make the bar
 * fade and close.
 */
import { NavigationRoot } from '@platform/navigation/NavigationRoot';
import { Navigation } from '@platform/navigation/navigation';
import { registerComponent } from '@platform/navigation/screen_registry';
import { useRef } from 'react';
import { DeviceEventEmitter, Text, TextInput, View, type ViewInstance } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useAsPosts } from '@/components/post_list/end_of_posts';
import { whenDrawn } from '@/components/testing/when_drawn';
import { Screens } from '@/constants';
import { BOTTOM_TAB_HEIGHT } from '@/constants/view';
import { LocaleProvider } from '@/hooks/user_locale';
import { showAddChannelMembersSnackbar, showMuteChannelSnackbar, showSnackBar } from '@/navigation/snack_bar';
import { SnackBar } from './SnackBar';

const undo = vi.fn();
const bar = page.getByRole('alert');

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  undo.mockClear();
  // The registry takes a function that returns the component, hence the two arrows.
  for (const name of [Screens.HOME, Screens.CHANNEL]) registerComponent(name, () => () => <Text>{name}</Text>);
  registerComponent(Screens.SNACK_BAR, () => SnackBar);
  await render(
    <LocaleProvider locale="en">
      <NavigationRoot />
    </LocaleProvider>,
  );
  await Navigation.setRoot({ name: Screens.HOME });
  // The bar notes which screens are open when it mounts, so home has to be up before a test shows
  // it.
  await expect.element(page.getByText(Screens.HOME)).toBeVisible();
});
afterEach(() => {
  vi.useRealTimers();
  Navigation.reset();
});

test('left alone it goes after three seconds and undoes nothing', async () => {
  await showMuteChannelSnackbar(undo, { muted: true });
  await expect.element(bar).toHaveTextContent('This channel was mutedUndo');
  vi.advanceTimersByTime(2999);
  await expect.element(bar).toBeVisible();
  // This completes the 3000 ms and only starts the fade. The timer that removes the bar is set by
  // the effect after that change, so its 200 ms are advanced separately.
  await vi.advanceTimersByTimeAsync(1);
  await vi.advanceTimersByTimeAsync(200);
  await expect.element(bar).not.toBeInTheDocument();
  expect(undo).not.toHaveBeenCalled();
});

// The action runs when the bar unmounts, so each row removes the bar in another way.
test.each([
  ['has faded', () => vi.advanceTimersByTimeAsync(200)],
  ['has made way for another screen', () => Navigation.push({ name: Screens.CHANNEL })],
  ['has made way for another bar', () => showAddChannelMembersSnackbar(3)],
])('it undoes once, when it %s', async (_, leave) => {
  await showMuteChannelSnackbar(undo, { muted: true });
  await expect.element(bar).toBeVisible();
  await vi.advanceTimersByTimeAsync(500); // until then touches go through it
  await page.getByRole('button', { name: 'Undo' }).click();
  // The press only remembers the action and starts the fade.
  expect(undo).not.toHaveBeenCalled();
  await leave();
  await expect.poll(() => undo.mock.calls.length).toBe(1);
  // Longer than the stay and the fade together (3200 ms), so a timer left behind would show up as
  // a second call.
  await vi.advanceTimersByTimeAsync(5000);
  expect(undo).toHaveBeenCalledOnce();
});

/**
 * The posts take the height that the field leaves, so their end moves up when the field grows.
 */
function Conversation() {
  const posts = useRef<ViewInstance>(null);
  useAsPosts(posts);
  return (
    <View style={{ flex: 1 }}>
      <View ref={posts} style={{ flex: 1 }} />
      <TextInput aria-label="message" style={{ height: 100 }} />
    </View>
  );
}

test('it stands on the composer, also when that grows, and on the tab bar', async () => {
  const top = (locator: Locator) => locator.element().getBoundingClientRect().top;
  const bottom = () => bar.element().getBoundingClientRect().bottom;
  await showSnackBar({ barType: 'LINK_COPIED', sourceScreen: Screens.MENTIONS });
  await expect.element(bar).toBeVisible();
  // Mentions is one of the tab screens, so the bar stands on the tab bar with a gap of 8 and ends
  // strictly above it.
  expect(bottom()).toBeLessThan(window.innerHeight - BOTTOM_TAB_HEIGHT);

  // Replaces the plain channel screen from `beforeEach`. A channel is not a tab screen, so the bar
  // now stands on the end of the posts.
  registerComponent(Screens.CHANNEL, () => Conversation);
  await Navigation.push({ name: Screens.CHANNEL });
  await showSnackBar({ barType: 'LINK_COPIED', sourceScreen: Screens.CHANNEL });
  const field = page.getByLabelText('message');
  await expect.element(field).toBeVisible();
  await expect.poll(() => top(field) - bottom()).toBeGreaterThan(0);
  // The field grows from 100 to 300, so the bar must move up with the end of the posts, or it
  // would cover the field.
  field.element().style.height = '300px';
  await expect.poll(() => top(field) - bottom()).toBeGreaterThan(0);
});

// Each row has the screen the bar belongs to, the event, and whether the bar goes. Tab presses
// only close a bar with a source screen.
test.each([
  ['another screen opens', undefined, () => Navigation.push({ name: Screens.CHANNEL }), true],
  ['its own screen opens', Screens.CHANNEL, () => Navigation.push({ name: Screens.CHANNEL }), false],
  ['somebody types', Screens.HOME, () => document.dispatchEvent(new InputEvent('input')), true],
  ['a tab is pressed', undefined, () => DeviceEventEmitter.emit('tabPress'), false],
  ['a tab is pressed and it belongs to a screen', Screens.HOME, () => DeviceEventEmitter.emit('tabPress'), true],
])('it stays or goes when %s', async (_, sourceScreen, act, goes) => {
  // Starts watching before the bar is shown, so that the event comes as soon as the bar is drawn.
  // Its listeners must be attached by then.
  const isDrawn = whenDrawn(() => bar.elements().length > 0);
  void showSnackBar({ barType: 'LINK_COPIED', sourceScreen });
  await isDrawn;
  await act();
  // Waits for frames. `expect.poll` would advance the fake clock until the bar closes by itself.
  let frames = goes ? 60 : 1;
  // A bar that should go gets up to 60 frames, and the loop ends early once it is gone. For one
  // that should stay, `--frames` is 0 after a single frame.
  do await new Promise(requestAnimationFrame);
  while (--frames && bar.elements().length);
  expect(bar.elements()).toHaveLength(goes ? 0 : 1);
});
