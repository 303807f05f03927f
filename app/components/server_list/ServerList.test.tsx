/*
 * Tests the server list in a real browser against actual databases from a test engine, with just
 * the actions for logging out and switching mocked. The usual setup has three servers: Harbour is
 * on screen, Beach is signed in, and Quay's session has ended. Helpers find rows and actions by
 * role and name, and polling bridges the time until animations and asynchronous work have
 * finished. Each test starts from a fresh manager and cleared mocks.
 */
import { AlertHost } from '@platform/react_native/AlertHost';
import { DeviceEventEmitter } from 'react-native';
import { firstValueFrom, of } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { storeMultiServerTutorial } from '@/actions/local/global';
import { logout } from '@/actions/remote/logout';
import { switchToServer, switchToServerAndLogin } from '@/actions/remote/server';
import { Events } from '@/constants';
import { Tutorial } from '@/constants/tutorial';
import { DatabaseManagerSingleton as manager } from '@/database/manager/database_manager';
import { observeTutorialWatched } from '@/database/queries/app/global';
import { getAllServers } from '@/database/queries/app/servers';
import { engine } from '@/database/testing/test_database';
import { withServerDatabase } from '@/hooks/with_server_database';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { ServerList } from './ServerList';

// Vitest hoists these mocks above the imports, so the list gets them too. They change no data: a
// server that was logged out or removed here is still listed afterwards.
vi.mock('@/actions/remote/logout', () => ({ logout: vi.fn(async () => ({ data: true })) }));
vi.mock('@/actions/remote/server', () => ({ switchToServer: vi.fn(), switchToServerAndLogin: vi.fn() }));

/**
 * Counts the requests to close the sheet. The count starts at zero in each test because the mocks
 * are cleared after each one.
 */
const closesSheet = vi.fn();
const button = (name: string | RegExp) => page.getByRole('button', { name });
/** Finds the buttons with this name that nothing covers. */
const reachable = (name: string) =>
  button(name)
    .elements()
    .find((element) => !element.closest('[inert]'));
/**
 * The search is limited to the dialog because the row's own action can have the same name, such as
 * 'Log out'.
 */
const confirm = (name: string) => page.getByRole('alertdialog').getByRole('button', { name }).click();

async function addServer(name: string) {
  const serverUrl = `https://${name.toLowerCase()}.example`;
  const config = { dbName: serverUrl, displayName: name, identifier: name, serverUrl };
  await manager.createServerDatabase({ config });
  await manager.setActiveServerDatabase(serverUrl);
  WebsocketManagerSingleton.getConnectedSubject(serverUrl).next('connected');
  return serverUrl;
}

/** Opens the list. Harbour is the server on screen, and the session on Quay has ended. */
async function openList({ isNew = false } = {}) {
  // Without this the tutorial would open the first row and cover the list in tests that aren't
  // about it.
  if (!isNew) await storeMultiServerTutorial();
  const quay = await addServer('Quay');
  await addServer('Beach');
  await addServer('Harbour');
  await manager.deleteServerDatabase(quay);
  // Read after Quay's database is deleted, so that its record already shows the ended session.
  const servers = await getAllServers();
  const List = withServerDatabase(() => <ServerList servers={servers} />);
  await render(
    <div style={{ display: 'flex', height: 800 }}>
      <List />
      <AlertHost />
    </div>,
  );
  await expect.element(button(/Harbour/)).toBeVisible();
}

/** Opens a row's actions by the keyboard, and presses one of them. */
async function choose(server: string, action: string) {
  // The button that opens the actions is a sibling of the row's button, so the search starts from
  // their common parent.
  const row = button(server).element().closest('[role="button"]')?.parentElement;
  const opener = row?.querySelector<HTMLElement>('[aria-label="Show actions"]');
  opener?.focus();
  opener?.click();
  // Until the row is open its actions are inside an inert element, and `reachable` finds none.
  await expect.poll(() => reachable(action)).toBeDefined();
  // The click is dispatched on the element itself, so it doesn't depend on where the action is on
  // screen at that moment.
  reachable(action)?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
}

beforeEach(async () => {
  manager.setUp(() => engine);
  await manager.init([]);
  DeviceEventEmitter.addListener(Events.CLOSE_BOTTOM_SHEET, closesSheet);
});
afterEach(async () => {
  // Also drops the listener that `beforeEach` adds, which would otherwise pile up and count each
  // closing several times.
  DeviceEventEmitter.removeAllListeners();
  vi.clearAllMocks();
  await manager.factoryReset();
  await manager.reset();
});

test('a press leads to the server, once', async () => {
  await openList();
  await button(/Harbour/).click();
  expect(closesSheet).toHaveBeenCalledOnce();
  // Harbour is already on screen, so pressing it closes the sheet without switching.
  expect(switchToServer).not.toHaveBeenCalled();

  // The second press on Quay must not start another switch while the first is pending, yet Beach
  // can still be chosen. Three presses thus lead to two calls.
  for (let i = 0; i < 2; i++) await button(/Quay/).click();
  await button(/Beach/).click();
  const switched = () => vi.mocked(switchToServer).mock.calls.map(([serverUrl]) => serverUrl);
  await expect.poll(switched).toEqual(['https://quay.example', 'https://beach.example']);
  // One of these is from the press on Harbour above.
  expect(closesSheet).toHaveBeenCalledTimes(2);

  // Reporting the stop ends the pending state, so the next press on Quay counts again and makes
  // the third call.
  vi.mocked(switchToServer).mock.calls[0]?.[2].onStop?.(); // the server didn't answer
  await button(/Quay/).click();
  await expect.poll(switched).toHaveLength(3);
});

test('a server can be left, removed and entered again', async () => {
  await openList();
  await choose('Beach', 'Log out');
  await confirm('Log out');
  await expect.poll(() => vi.mocked(logout).mock.lastCall?.[0]).toBe('https://beach.example');
  expect(closesSheet).not.toHaveBeenCalled();
  // The row closes after logging out, which makes its actions inert again.
  await expect.poll(() => reachable('Log out')).toBeUndefined();

  await choose('Quay', 'Remove');
  await confirm('Remove');
  const options = () => vi.mocked(logout).mock.lastCall?.[1];
  // Quay has no session left to end, so the logout on the server is skipped. For Beach below,
  // which is still signed in, it isn't.
  await expect.poll(options).toEqual({ intl: expect.anything(), skipServerLogout: true, removeServer: true });
  await choose('Beach', 'Remove');
  await confirm('Remove');
  await expect.poll(options).toEqual({ intl: expect.anything(), skipServerLogout: false, removeServer: true });

  await choose('Quay', 'Log in');
  expect(switchToServerAndLogin).toHaveBeenCalledOnce();
});

test('a row tells what is wrong with its server', async () => {
  await openList();
  const unreachable = page.getByText('Server is unreachable.');
  expect(unreachable.query()).toBeNull();
  const connection = WebsocketManagerSingleton.getConnectedSubject('https://beach.example');
  connection.next('connecting');
  // An attempt to connect isn't a failure yet, so the warning waits for 'not_connected'.
  expect(unreachable.query()).toBeNull();
  connection.next('not_connected');
  await expect.element(unreachable).toBeVisible();
  // These belong to Beach and Harbour, whose push status was never verified. Quay is signed out
  // and shows none.
  expect(page.getByText(/^Notifications could not be received/).elements()).toHaveLength(2);
});

test('the first row shows how it is swiped, until someone has seen it', async () => {
  await openList({ isNew: true });
  await expect.element(page.getByText('Swipe left on a server to see more actions')).toBeVisible();
  await expect.poll(() => reachable('Edit')).toBeDefined();
  await button('Dismiss').click({ position: { x: 5, y: 5 } });
  await expect.poll(() => reachable('Edit')).toBeUndefined();
  // Dismissing stores this without the interface waiting for it, so the value is polled.
  await expect.poll(() => firstValueFrom(observeTutorialWatched(Tutorial.MULTI_SERVER))).toBe(true);
});

test('a server whose data can’t be opened says that, and blames nobody else', async () => {
  const damage = { reason: 'damaged', error: new Error('malformed') } as const;
  const troubles = vi.spyOn(manager, 'observeTrouble');
  // Must be in place before the list opens, since the rows ask for trouble when they are rendered.
  troubles.mockImplementation((url) => of(url === 'https://beach.example' ? damage : undefined));
  await openList();
  WebsocketManagerSingleton.getConnectedSubject('https://beach.example').next('not_connected');
  await expect.element(page.getByText('Its data on this device is damaged.')).toBeVisible();
  // The connection is down as well, but the damaged data takes precedence in that row.
  expect(page.getByText('Server is unreachable.').elements()).toHaveLength(0);
  expect(page.getByText(/notifications/i).elements()).toHaveLength(1); // that of the other server
  // Clearing mocks after each test resets their calls but wouldn't bring back the real method.
  troubles.mockRestore();
});
