/*
 * Runs the real tab bar with three small tabs in a browser, against a test server. The tests drive
 * it by clicks and by device events, then read the outcome from the screen and from the navigation
 * store. That store is shared by the tests, so it is reset after each of them.
 */
import { Tabs, useTab } from '@platform/navigation/Tabs';
import { DeviceEventEmitter, Text, View } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { Events, Navigation, Screens } from '@/constants';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { TabBar } from './TabBar';

let server: Awaited<ReturnType<typeof openTestServer>>;
const onPress = vi.fn();

beforeEach(async () => {
  server = await openTestServer();
});
afterEach(async () => {
  NavigationStoreSingleton.reset();
  await server.close();
});

/**
 * Prints the tab's params as JSON, so a test can read what the tab was given. The expected texts
 * therefore depend on the order of the keys.
 */
function Content({ name }: { name: string }) {
  const { params } = useTab();
  return <Text>{`${name} ${JSON.stringify(params ?? {})}`}</Text>;
}

/**
 * The order of the names matters: it decides whether a tab is reached from the left or the right.
 * The bottom padding leaves 52 for the bar.
 */
async function draw() {
  const names = [Screens.HOME, Screens.SEARCH, Screens.MENTIONS];
  const tabs = names.map((name) => ({
    name,
    options: { tabBarAccessibilityLabel: name, tabBarButtonTestID: name },
    render: () => <Content name={name} />,
  }));
  const screen = await render(
    server.frame(
      <View style={{ height: 400, paddingBottom: 52 }}>
        <Tabs tabs={tabs} renderBar={(bar) => <TabBar {...bar} />} />
      </View>,
    ),
  );
  return {
    screen,
    press: (name: string) => userEvent.click(screen.getByRole('button', { name })),
    shows: (text: string) => expect.element(screen.getByText(text)).toBeVisible(),
  };
}

test('a press or a request shows a tab, which hears from which side it comes', async () => {
  const { screen, press, shows } = await draw();
  const presses = DeviceEventEmitter.addListener('tabPress', onPress);
  await press(Screens.MENTIONS);
  await shows('Mentions {"direction":"right"}');
  expect(NavigationStoreSingleton.getVisibleTab()).toBe(Screens.MENTIONS);
  // Pressing the tab that is already shown changes neither the tab nor its params, but still emits
  // `tabPress`, hence two calls.
  await press(Screens.MENTIONS);
  await shows('Mentions {"direction":"right"}');
  expect(onPress).toHaveBeenCalledTimes(2);
  presses.remove();

  // Search stands before Mentions, so the direction is left. The second request comes while Search
  // is already open: its term replaces the first, and the direction stays.
  for (const searchTerm of ['#one', '#two']) {
    DeviceEventEmitter.emit(Navigation.NAVIGATE_TO_TAB, { screen: Screens.SEARCH, params: { searchTerm } });
    await shows(`Search {"direction":"left","searchTerm":"${searchTerm}"}`);
  }
  const tab = screen.getByRole('button', { name: Screens.SEARCH });
  await expect.element(tab).toHaveAttribute('aria-current', 'true');

  // Going home this way passes no params, not even a direction.
  DeviceEventEmitter.emit(Navigation.NAVIGATION_HOME, Screens.CHANNEL);
  await shows('Home {}');
  expect(NavigationStoreSingleton.getVisibleTab()).toBe(Screens.HOME);
});

test('the bar stands below the tabs, and sinks out of sight while a screen covers them', async () => {
  const { screen } = await draw();
  // Measures anew on each call, so that `poll` can wait until the bar has finished moving.
  const top = () => screen.getByTestId('tab_bar').element().getBoundingClientRect().top;
  const shown = top();
  DeviceEventEmitter.emit(Events.TAB_BAR_VISIBLE, false);
  // The bar has to sink by its full 52, the space kept free for it, to be out of sight.
  await expect.poll(top).toBe(shown + 52);
  DeviceEventEmitter.emit(Events.TAB_BAR_VISIBLE, true);
  await expect.poll(top).toBe(shown);
});
