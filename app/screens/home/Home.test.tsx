import { NavigationRoot } from '@platform/navigation/NavigationRoot';
import { Navigation, navigationView } from '@platform/navigation/navigation';
import { registerComponent } from '@platform/navigation/screen_registry';
import { alertQueue } from '@platform/react_native/alert';
import { ToastAndroid } from '@platform/react_native/toast';
import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import * as visiblePosts from '@/actions/remote/entry/visible_posts';
import { autoUpdateTimezone } from '@/actions/remote/user';
import { DeepLink, Events, Launch, Screens } from '@/constants';
import { DatabaseManagerSingleton as databases } from '@/database/manager/database_manager';
import {
  setCurrentChannelId,
  setCurrentTeamId,
  setCurrentUserId,
  setLastFullSync,
} from '@/database/operator/system_values';
import { getCurrentChannelId } from '@/database/queries/system';
import { queryMyTeams } from '@/database/queries/team';
import { engine } from '@/database/testing/test_database';
import { apiChannel, apiMember, apiTeam, apiUser } from '@/database/testing/test_records';
import { withServerDatabase } from '@/hooks/with_server_database';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import type { LaunchOptions } from '@/navigation/launch_options';
import { goToScreen, showModal } from '@/navigation/navigation';
import { registerNavigationListeners } from '@/navigation/navigation_listeners';
import { resetToHome } from '@/navigation/roots';
import { setLogSink } from '@/utils/log';
import { Home } from './Home';

vi.mock('@/actions/remote/entry/visible_posts', { spy: true });
vi.mock('@/actions/remote/user', { spy: true });

const common = { prepareRecordsOnly: false };

beforeEach(async () => {
  setLogSink(() => {}); // no server answers
  databases.setUp(() => engine);
  await databases.init([]);
  registerComponent(Screens.HOME, () => withServerDatabase(Home, { followsActive: true }));
  registerNavigationListeners();
});
afterEach(async () => {
  vi.restoreAllMocks();
  setLogSink();
  Navigation.reset();
  alertQueue.reset();
  ToastAndroid.reset();
  await databases.factoryReset();
  await databases.reset();
});

/** Adds a signed-in server and makes it the active one. It has a channel with so many mentions and a muted channel. */
async function addServer(name: string, mentions = 0) {
  const serverUrl = `https://${name}.example`;
  const config = { dbName: serverUrl, displayName: name, identifier: name, serverUrl };
  const server = await databases.createServerDatabase({ config });
  if (!server) throw new Error('There is no database');
  const { operator } = server;
  const members = [
    apiMember('c1', { id: 'c1', mention_count: mentions }),
    apiMember('c2', { id: 'c2', mention_count: 50, notify_props: { mark_unread: 'mention' } }),
  ];
  const channels = [apiChannel('c1', { display_name: 'Town', team_id: 't1' }), apiChannel('c2', { team_id: 't1' })];
  await operator.handleUsers({ users: [apiUser('me')], ...common });
  await operator.handleTeam({ teams: [apiTeam('t1', { display_name: `Team ${name}` })], ...common });
  await operator.handleMyTeam({ myTeams: [{ id: 't1', roles: '' }], ...common });
  await operator.handleChannel({ channels, ...common });
  await operator.handleMyChannel({ channels, myChannels: members, isCRTEnabled: false, ...common });
  await operator.handleMyChannelSettings({ settings: members, ...common });
  await setCurrentUserId(operator, 'me');
  await setCurrentTeamId(operator, 't1');
  await setLastFullSync(operator, 1);
  WebsocketManagerSingleton.getConnectedSubject(serverUrl).next('connected');
  await databases.setActiveServerDatabase(serverUrl);
}

async function open(launch: Partial<LaunchOptions> = {}) {
  const screen = await render(<NavigationRoot />);
  await resetToHome({ launchType: Launch.Normal, coldStart: true, ...launch });
  const tab = (name: string) => screen.getByRole('button', { name, exact: true });
  await expect.element(tab('Home')).toBeVisible();
  return { screen, tab };
}

test('while another tab shows, home counts what waits on all servers, muted channels aside', async () => {
  await addServer('a', 3);
  await addServer('b', 4);
  const { screen, tab } = await open();
  const badge = screen.getByTestId('tab_bar.home.badge');
  await expect.element(badge).not.toBeInTheDocument();
  await userEvent.click(tab('Search'));
  await expect.element(badge).toHaveTextContent('7');
  await expect.element(tab('Home 7 mentions')).toBeVisible();
});

test('a link that came with the start is followed once, however often the screen is built', async () => {
  await addServer('a');
  await addServer('b');
  const extra = { type: DeepLink.Invalid, url: 'https://nowhere.example' };
  const { screen } = await open({ launchType: Launch.DeepLink, launchError: true, extra });
  await expect.poll(() => alertQueue.first()?.message).toBe('This link you are trying to open is invalid.');
  alertQueue.reset();

  await databases.setActiveServerDatabase('https://a.example');
  await expect.element(screen.getByText('Team a')).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(alertQueue.first()).toBeUndefined();
});

test('on a tablet, the channel that a connected server brings on screen is read there', async () => {
  await page.viewport(1024, 768);
  onTestFinished(() => page.viewport(390, 844));
  const reading = vi.mocked(visiblePosts.fetchPostDataIfNeeded).mockResolvedValue({});
  await addServer('a');
  await addServer('b');
  vi.spyOn(WebsocketManagerSingleton, 'isConnected').mockReturnValue(true);
  await open();
  await databases.setActiveServerDatabase('https://a.example');
  await expect.poll(() => reading.mock.lastCall?.[0]).toBe('https://a.example');
});

async function collapseThreads(name: string, CollapsedThreads: string) {
  const configs = Object.entries({ CollapsedThreads, Version: '9.11.0' }).map(([id, value]) => ({ id, value }));
  const { operator } = databases.getServerDatabaseAndOperator(`https://${name}.example`);
  await operator.handleConfigs({ configs, configsToDelete: [], ...common });
  return operator;
}

test('on a tablet, the threads are marked in the list when a server is back that shows them', async () => {
  await page.viewport(1024, 768);
  onTestFinished(() => page.viewport(390, 844));
  for (const [name, channelId] of Object.entries({ threads: '', town: 'c1' })) {
    await addServer(name);
    await setCurrentChannelId(await collapseThreads(name, 'always_on'), channelId);
  }
  const { tab } = await open();
  await expect.element(tab('Threads')).toHaveAttribute('aria-current', 'false');
  await databases.setActiveServerDatabase('https://threads.example');
  await expect.element(tab('Threads')).toHaveAttribute('aria-current', 'true');
});

test('on a tablet, the last channel takes the place of the threads when these are switched off', async () => {
  await page.viewport(1024, 768);
  onTestFinished(() => page.viewport(390, 844));
  await addServer('a');
  const operator = await collapseThreads('a', 'always_on');
  const teamChannelHistories = [{ id: 't1', channel_ids: [Screens.GLOBAL_THREADS, 'c1'] }];
  await operator.handleTeamChannelHistory({ teamChannelHistories, ...common });
  const { screen, tab } = await open();
  await expect.element(tab('Threads')).toHaveAttribute('aria-current', 'true');
  await collapseThreads('a', 'disabled');
  await expect.element(screen.getByRole('heading', { name: 'Town' })).toBeVisible();
  expect(await getCurrentChannelId(operator.database)).toBe('c1');
});

test('going back leads to the first tab, and from there asks for a second press', async () => {
  await addServer('a');
  const { tab } = await open();
  const hint = () => document.querySelector('[popover]')?.textContent;
  await userEvent.click(tab('Account'));
  history.back();
  await expect.element(tab('Home')).toHaveAttribute('aria-current', 'true');
  expect(hint()).toBeUndefined();
  await expect.poll(() => history.state?.step).toBe(1); // the app has returned to its entry
  history.back();
  await expect.poll(hint).toBe('Press back again to exit');
  expect(navigationView.display().exited).toBe(false);
});

test('a switch of collapsed threads closes an open channel, but no screen of the settings', async () => {
  const { CHANNEL, HOME, SETTINGS, SETTINGS_DISPLAY } = Screens;
  for (const name of [CHANNEL, SETTINGS, SETTINGS_DISPLAY]) registerComponent(name, () => () => null);
  await addServer('a');
  await open();
  await goToScreen(CHANNEL, '');
  DeviceEventEmitter.emit(Events.CRT_TOGGLED, true);
  expect(Navigation.openIds()).toEqual([HOME]);

  await showModal(SETTINGS, '');
  await goToScreen(SETTINGS_DISPLAY, '');
  DeviceEventEmitter.emit(Events.CRT_TOGGLED, true);
  expect(Navigation.openIds()).toEqual([SETTINGS_DISPLAY, SETTINGS, HOME]);
});

test('servers hear of a journey also while other screens cover home', async () => {
  const update = vi.mocked(autoUpdateTimezone).mockClear().mockResolvedValue({});
  for (const name of [Screens.CHANNEL, Screens.THREAD]) registerComponent(name, () => () => null);
  await addServer('a');
  await open();
  await expect.poll(() => update.mock.calls.length).toBe(1);
  await goToScreen(Screens.CHANNEL, '');
  await goToScreen(Screens.THREAD, '', { passProps: { rootId: 'p1' } });
  await expect.poll(() => document.querySelector('[style*="content-visibility: hidden"]')).toBeTruthy();

  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-345);
  const visibility = vi.spyOn(document, 'visibilityState', 'get');
  for (const state of ['hidden', 'visible'] as const) {
    visibility.mockReturnValue(state);
    document.dispatchEvent(new Event('visibilitychange'));
  }
  await expect.poll(() => update.mock.calls.length).toBe(2);
});

test('who leaves the last team chooses another', async () => {
  await addServer('a');
  await open();
  const { database } = databases.getServerDatabaseAndOperator('https://a.example');
  await database.write(() => queryMyTeams(database).destroyAllPermanently(), 'leave');
  await expect.poll(Navigation.openIds).toEqual([Screens.SELECT_TEAM]);
});
