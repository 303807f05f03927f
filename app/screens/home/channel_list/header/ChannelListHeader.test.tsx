/*
 * Runs the channel list header against a test server with stored teams, in a real browser. One
 * group of cases changes the user's permissions and the open server setting, then checks which
 * height the options menu asks for. The other tests cover the names, the push warning, the loading
 * ring and the way out when there is no team. Each test gets its own server, which must be open
 * and hold a team before the header is rendered.
 */
import { alertQueue } from '@platform/react_native/alert';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setTeamLoading } from '@/actions/remote/load_channels';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { PushProxy } from '@/constants';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { bottomSheet } from '@/navigation/navigation';
import { storeTeams } from '@/screens/testing/test_sidebar';
import { ChannelListHeader } from './ChannelListHeader';

// With `spy` the module keeps its real functions while their calls are recorded. `bottomSheet`
// alone gets a replacement, in `beforeEach`.
vi.mock('@/navigation/navigation', { spy: true });

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  vi.mocked(bottomSheet).mockResolvedValue();
  server = await openTestServer();
  await storeTeams(server, ['t1']);
});
afterEach(async () => {
  // The queue is shared by the tests, and they read its first alert, so one left over would be
  // taken for the next test's own.
  alertQueue.reset();
  await server.close();
  vi.clearAllMocks();
});

const open = () => render(server.frame(<ChannelListHeader iconPad />));

// A row takes 48, the separator 17, and 20 is added once. The first case has four rows and a
// separator: 4 * 48 + 17 + 20 = 229. In the second the closed server rules out inviting, which
// leaves the direct message: 48 + 20 = 68.
test.each([
  [['join_public_channels', 'create_private_channel', 'add_user_to_team'], 'true', 229],
  [['add_user_to_team'], 'false', 68],
  [['create_public_channel'], 'true', 116],
])('who may %s, on a server that is open: %s, gets a menu of %i', async (permissions, isOpen, height) => {
  const roles = [{ id: 'r1', name: 'system_user', permissions }];
  await server.operator.handleRole({ roles, prepareRecordsOnly: false });
  await server.setConfig({ EnableOpenServer: isOpen });
  const { getByRole } = await open();
  // Two quick presses must open a single sheet, which `usePreventDoubleTap` in the button sees to.
  await userEvent.dblClick(getByRole('button', { name: 'Options' }));
  expect(bottomSheet).toHaveBeenCalledOnce();
  const [sheet] = vi.mocked(bottomSheet).mock.calls[0] ?? [];
  expect(sheet?.snapPoints).toEqual([1, height + 16]); // with room below the last row

  // The replaced `bottomSheet` shows nothing, so the content it was given is rendered here to
  // measure the real rows against the announced height.
  const menu = await render(server.frame(sheet?.renderContent()));
  expect(menu.container.clientHeight + 20).toBe(height);
});

test('the header names team and server, and tells of loading and of missing notifications', async () => {
  const { getByRole, getByTestId, getByText } = await open();
  await expect.element(getByRole('heading')).toHaveTextContent('Team t1');
  await expect.element(getByText('Harbour')).toBeVisible();

  const warning = getByTestId('channel_list_header.push_alert');
  await userEvent.click(warning);
  expect(alertQueue.first()?.title).toBe('Notifications could not be received from this server');
  const systems = [{ id: 'pushVerificationStatus', value: PushProxy.PUSH_PROXY_STATUS_VERIFIED }];
  await server.operator.handleSystem({ systems, prepareRecordsOnly: false });
  await expect.element(warning).not.toBeInTheDocument();

  const loading = getByTestId('channel_list.loading');
  setTeamLoading(SERVER, true);
  await expect.element(loading).toBeVisible();
  setTeamLoading(SERVER, false);
  await expect.element(loading).not.toBeInTheDocument();
});

test('without a team there is a way out of the server', async () => {
  // Without a team the header gets an empty name, and the view then swaps the menu for the logout
  // button.
  await setCurrentTeamId(server.operator, '');
  const { getByRole } = await open();
  await expect.element(getByRole('button', { name: 'Options' })).not.toBeInTheDocument();
  await userEvent.click(getByRole('button', { name: 'Log out' }));
  expect(alertQueue.first()?.title).toBe('Are you sure you want to log out of Harbour?');
});
