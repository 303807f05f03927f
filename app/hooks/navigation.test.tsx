import { NavigationRoot } from '@platform/navigation/NavigationRoot';
import { Navigation, navigationView } from '@platform/navigation/navigation';
import { registerComponent } from '@platform/navigation/screen_registry';
import { Text } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { render, renderHook } from 'vitest-browser-react';
import { Preferences } from '@/constants';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { updateThemeIfNeeded } from '@/navigation/navigator_styles';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { useAndroidHardwareBackHandler, useNavButtonPressed } from './navigation';

const { denim, onyx, quartz } = Preferences.THEMES;

afterEach(() => {
  NavigationStoreSingleton.reset();
  EphemeralStoreSingleton.reset();
});

async function open(...names: string[]) {
  await render(<NavigationRoot />);
  for (const [index, name] of names.entries()) {
    registerComponent(name, () => () => <Text>{name}</Text>);
    const screen = { name, options: { topBar: { title: { text: name } } } };
    await (index ? Navigation.push(screen) : Navigation.setRoot(screen));
  }
}

test('the back button and the buttons of a top bar reach their own screen alone', async () => {
  await open('Home', 'Settings');
  const [hidden, visible, pressed] = [vi.fn(), vi.fn(), vi.fn()];
  await renderHook(() => useAndroidHardwareBackHandler('Settings', visible));
  await renderHook(() => useAndroidHardwareBackHandler('Home', hidden));
  Navigation.goBack();
  await expect.poll(() => visible.mock.calls.length).toBe(1);
  expect(hidden).not.toHaveBeenCalled();
  expect(Navigation.openIds()).toEqual(['Settings', 'Home']);

  await renderHook(() => useNavButtonPressed('save', 'Settings', { callback: pressed, values: [] }));
  navigationView.pressButton('Home', 'save');
  navigationView.pressButton('Settings', 'close');
  expect(pressed).not.toHaveBeenCalled();
  navigationView.pressButton('Settings', 'save');
  expect(pressed).toHaveBeenCalledOnce();
});

test('a new theme colours the bars of all open screens, but not those that look as the device does', async () => {
  await open('Home', 'Settings', 'Login', 'UserProfile');
  const barsOf = (id: string) => navigationView.display().screens.find((screen) => screen.id === id)?.options;
  updateThemeIfNeeded(onyx);
  await expect.poll(() => barsOf('Home')?.topBar?.background?.color).toBe(onyx.sidebarBg);
  expect(barsOf('Home')).toMatchObject({
    backgroundColor: onyx.sidebarBg, // the channel list's colour
    statusBar: { backgroundColor: onyx.sidebarBg },
    topBar: { title: { color: onyx.sidebarHeaderTextColor, text: 'Home' } },
  });
  expect(barsOf('Settings')?.backgroundColor).toBe(onyx.centerChannelBg);
  expect(barsOf('Login')).toEqual({ topBar: { title: { text: 'Login' } } });
  expect(barsOf('UserProfile')?.topBar?.background?.color).toBe(onyx.centerChannelBg);
  expect(barsOf('UserProfile')?.backgroundColor).toBeUndefined();

  updateThemeIfNeeded(quartz);
  await expect.poll(() => barsOf('Home')?.statusBar?.backgroundColor).toBe(quartz.sidebarBg);
  updateThemeIfNeeded({ ...quartz });
  expect(EphemeralStoreSingleton.theme).toBe(quartz);
  updateThemeIfNeeded(denim);
  expect(EphemeralStoreSingleton.theme).toBe(denim);
});
