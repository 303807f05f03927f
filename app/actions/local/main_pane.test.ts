import { Navigation } from '@platform/navigation/navigation';
import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestStore, serverUrl } from '@/actions/testing/test_store';
import { Navigation as NavigationEvents, Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { goToScreen } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { resetToHome } from '@/navigation/roots';
import { isTablet } from '@/utils/device';
import { moveMainPane } from './main_pane';

vi.mock('@/utils/device', async (original) => ({ ...(await original<object>()), isTablet: vi.fn() }));

let store: Awaited<ReturnType<typeof openTestStore>>;
beforeEach(async () => {
  store = await openTestStore();
  vi.spyOn(DatabaseManagerSingleton, 'getActiveServerUrl').mockResolvedValue(serverUrl);
  await resetToHome();
});
afterEach(() => {
  NavigationStoreSingleton.reset();
});

test.each([
  ['the channel', Screens.CHANNEL, { currentChannelId: 'c1' }, ['Channel', 'Home']],
  ['no channel, as there is none,', Screens.CHANNEL, { currentChannelId: '' }, ['Home']],
  ['the drafts', Screens.GLOBAL_DRAFTS, { currentChannelId: '' }, ['GlobalDrafts', 'Home']],
])('a window that gets narrow goes on showing %s beside the list', async (_, pane, system, expected) => {
  await store.setSystem(system);
  NavigationStoreSingleton.setTabletPane(pane);
  await moveMainPane();
  expect(Navigation.openIds()).toEqual(expected);
});

test('a narrow window leaves another tab and a form alone', async () => {
  NavigationStoreSingleton.setTabletPane(Screens.GLOBAL_THREADS);
  NavigationStoreSingleton.setVisibleTab(Screens.SEARCH);
  await moveMainPane();
  NavigationStoreSingleton.setVisibleTab(Screens.HOME);
  await Navigation.push({ name: Screens.EDIT_POST });
  await moveMainPane();
  expect(Navigation.openIds()).toEqual(['EditPost', 'Home']);
});

test('a window that gets wide shows beside the list what lay on it', async () => {
  const shown: unknown[] = [];
  const subscription = DeviceEventEmitter.addListener(NavigationEvents.NAVIGATION_HOME, (name) => shown.push(name));
  await goToScreen(Screens.GLOBAL_THREADS, '');
  vi.mocked(isTablet).mockReturnValue(true);
  await moveMainPane();
  expect([Navigation.openIds(), shown]).toEqual([['Home'], ['GlobalThreads']]);
  subscription.remove();
});
