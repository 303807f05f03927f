import { Navigation, navigationView } from '@platform/navigation/navigation';
import { Alert, DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Events, Preferences } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getIntlShape } from '@/i18n/messages';
import { alertTeamAddError } from './lost_access';
import * as helpers from './navigation';
import { registerNavigationListeners } from './navigation_listeners';
import { NavigationStoreSingleton as store } from './navigation_store';
import { resetToHome, resetToSelectServer } from './roots';

const link = { type: 'server', url: 'https://b.example', data: { serverUrl: 'b.example' } } as const;
const alert = vi.spyOn(Alert, 'alert').mockReturnValue();

beforeEach(async () => {
  registerNavigationListeners();
  await resetToHome();
});
afterEach(() => {
  store.reset();
  alert.mockClear();
});

const HOME = { passProps: { launchType: 'normal' } } as const;
const THREAD = { passProps: { rootId: 'p1' } };
const openCall = () => helpers.openOverForm('Call', 'Call', { options: {} });
const open = () => Navigation.openIds().join(' ');
const screen = (id: string) => navigationView.display().screens.find((candidate) => candidate.id === id);

test.each<[string, () => unknown, string]>([
  ['a screen', () => helpers.goToScreen('Channel', 'Town Square'), 'Channel Settings Home'],
  ['a modal', () => helpers.showModal('Invite', 'Invite'), 'Invite Settings Home'],
  ['the visible modal again', () => helpers.showModal('Settings', 'Settings'), 'Settings Home'],
  ['the modal closed', () => helpers.dismissModal(), 'Home'],
  ['a modal closed that is not open', () => helpers.dismissModal({ componentId: 'Invite' }), 'Settings Home'],
  ['a pop without anything below', () => helpers.popTopScreen(), 'Settings Home'],
  ['back to a screen', () => helpers.dismissAllModalsAndPopToScreen('Home', '', HOME), 'Home'],
  ['a screen over a form', () => openCall(), 'Call Settings Home'],
  ['a screen closed that was over a form', () => openCall().then(() => helpers.popTopScreen('Call')), 'Settings Home'],
  [
    'a screen in place of a sheet',
    () => helpers.showModalOverCurrentContext('CallParticipants').then(openCall),
    'Call Home',
  ],
  ['on to a screen', () => helpers.dismissAllModalsAndPopToScreen('Thread', 'Thread', THREAD), 'Thread Home'],
  ['another root', () => resetToSelectServer({ launchType: 'normal' }), 'Server'],
])('%s: the store knows what is open', async (_, move, expected) => {
  await helpers.showModal('Settings', 'Settings');
  await move();
  expect(open()).toBe(expected);
  expect(store.hasModalsOpened()).toBe(/Settings|Invite/.test(expected));
});

test('an app’s form opens only over the server that has sent it', async () => {
  const active = vi.spyOn(DatabaseManagerSingleton, 'getActiveServerUrl').mockResolvedValue('https://a.example');
  const props = { context: {}, onSuccess: vi.fn() };
  await helpers.showAppForm('https://b.example', {}, props);
  expect(open()).toBe('Home');
  await helpers.showAppForm('https://a.example', {}, props);
  expect(open()).toBe('AppForm Home');
  active.mockRestore();
});

test('the tab bar goes while a screen lies on the home screen, but not for the screens of a modal', async () => {
  const seen: boolean[] = [];
  const subscription = DeviceEventEmitter.addListener(Events.TAB_BAR_VISIBLE, (visible) => seen.push(visible));
  // At once, as after a wrong tap: the screens are still moving.
  for (const goBack of [helpers.popToRoot, helpers.popTopScreen]) {
    await helpers.goToScreen('Channel', '');
    expect(seen.at(-1)).toBe(false);
    await goBack();
    expect(seen.at(-1)).toBe(true);
  }
  await helpers.showModal('Settings', '');
  await helpers.goToScreen('SettingsDisplay', '');
  expect(seen.at(-1)).toBe(true);
  await helpers.dismissAllModals();
  await helpers.goToScreen('Call', '');
  await helpers.showModal('Settings', '');
  expect(seen.at(-1)).toBe(false);
  await openCall(); // takes the call's screen from the home screen
  expect(seen.at(-1)).toBe(true);
  subscription.remove();
});

test('a caller has the last word on how a screen looks', async () => {
  const { sidebarHeaderTextColor, sidebarBg } = Preferences.THEMES.denim;
  await helpers.goToScreen('Channel', 'Town Square', { options: { topBar: { background: { color: 'red' } } } });
  expect(screen('Channel')?.options.topBar).toMatchObject({
    background: { color: 'red' },
    title: { text: 'Town Square', color: sidebarHeaderTextColor },
  });
  expect(screen('Channel')?.options.statusBar?.backgroundColor).toBe(sidebarBg);
});

test('a server added from inside the app keeps only the home screen, which follows the link that led there', async () => {
  const { key } = screen('Home') ?? {};
  await helpers.goToScreen('Channel', 'Boats of the other server');
  await helpers.showModal('EditProfile', 'Your Profile');
  await helpers.showModal('Server', '', { passProps: { launchType: 'add-server' } });
  await resetToHome({ launchType: 'add-server-deeplink', extra: link });
  expect(open()).toBe('Home');
  expect(screen('Home')).toMatchObject({ key, props: { launchType: 'deeplink', extra: link } });

  await resetToSelectServer({ launchType: 'normal' });
  await resetToHome({ launchType: 'add-server' });
  expect(open()).toBe('Home');
});

test.each([
  [{ message: 'secret' }, 'There has been an error joining the team'],
  [{ server_error_id: 'other', message: 'The team is full.' }, 'The team is full.'],
  [
    { server_error_id: 'api.team.add_members.user_denied' },
    'You need to be a member of a linked group to join this team.',
  ],
])('whoever cannot join a team reads why: %j', (error, text) => {
  alertTeamAddError(error, getIntlShape());
  expect(alert).toHaveBeenCalledExactlyOnceWith('Error joining a team', text);
});
