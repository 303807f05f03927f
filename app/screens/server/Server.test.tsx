import { useManagedConfig } from '@platform/device/managed_config';
import { Navigation } from '@platform/navigation/navigation';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Launch } from '@/constants';
import { LocaleProvider } from '@/hooks/user_locale';
import { PushNotificationsSingleton } from '@/managers/push_notifications';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { findServer } from './find_server';
import { Server } from './Server';

vi.mock('@platform/device/managed_config', { spy: true });
vi.mock('./find_server', { spy: true });

const HARBOUR = { serverUrl: 'https://harbour.example', serverName: 'Harbour' };
const field = (name: string) => page.getByRole('textbox', { name });

afterEach(() => Navigation.reset());

test.each([
  ['fills empty fields and connects', {}, HARBOUR, [HARBOUR.serverUrl, 'Harbour'], true],
  ['leaves a typed address alone', { 'Enter Server URL': 'pier.exa' }, HARBOUR, ['pier.exa', 'Corbinet'], false],
  ['leaves a typed name alone', { 'Display Name': 'Work' }, HARBOUR, [HARBOUR.serverUrl, 'Work'], false],
  [
    'replaces a typed address if no other is allowed',
    { 'Enter Server URL': 'pier.exa' },
    { ...HARBOUR, allowOtherServers: 'false' },
    [HARBOUR.serverUrl, 'Harbour'],
    true,
  ],
])('an address that the company proposes late %s', async (_, typed, managed, expected, connects) => {
  vi.spyOn(PushNotificationsSingleton, 'registerIfNeeded').mockResolvedValue();
  const search = vi
    .mocked(findServer)
    .mockReset()
    .mockReturnValue(new Promise(() => {}));
  vi.mocked(useManagedConfig).mockReturnValue({});
  const screen = () => (
    <LocaleProvider locale="en">
      <Server componentId="Server" launchType={Launch.Normal} />
    </LocaleProvider>
  );
  const { rerender } = await render(screen());
  for (const [name, text] of Object.entries(typed)) await field(name).fill(text);
  vi.mocked(useManagedConfig).mockReturnValue(managed);
  await rerender(screen());
  await expect.element(field('Enter Server URL')).toHaveValue(expected[0]);
  await expect.element(field('Display Name')).toHaveValue(expected[1]);
  expect(search).toHaveBeenCalledTimes(connects ? 1 : 0);
});

test('the other servers are connected when the login after an ended session closes, not before', async () => {
  const connect = vi.spyOn(WebsocketManagerSingleton, 'openAll').mockResolvedValue();
  const { unmount } = await render(
    <LocaleProvider locale="en">
      <Server componentId="Server" launchType={Launch.AddServer} serverUrl={HARBOUR.serverUrl} isSessionOver />
    </LocaleProvider>,
  );
  expect(connect).not.toHaveBeenCalled();
  await unmount();
  expect(connect).toHaveBeenCalledOnce();
});
