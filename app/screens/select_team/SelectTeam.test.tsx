import { alertQueue } from '@platform/react_native/alert';
import { StrictMode } from 'react';
import { View } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { getCurrentTeamId } from '@/database/queries/system';
import { apiTeam } from '@/database/testing/test_records';
import * as roots from '@/navigation/roots';
import { setLogSink } from '@/utils/log';
import { SelectTeam } from './SelectTeam';

vi.mock('@/navigation/roots', { spy: true });
setLogSink(() => {}); // no server answers here

const getTeams = vi.fn(async ({ page = 0 } = {}) =>
  page ? [] : [apiTeam('boats'), apiTeam('gone', { delete_at: 5 })],
);
let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  vi.mocked(roots.resetToHome).mockResolvedValue('');
  server = await openTestServer();
  vi.spyOn(server.client, 'getTeams').mockImplementation(getTeams);
});
afterEach(async () => {
  alertQueue.reset();
  await server.close();
  vi.clearAllMocks();
});

async function open() {
  const screen = await render(
    <StrictMode>
      {server.frame(
        <View style={{ height: 800 }}>
          <SelectTeam componentId="SelectTeam" />
        </View>,
      )}
    </StrictMode>,
  );
  return { screen, button: (name: string) => screen.getByRole('button', { name, exact: true }) };
}

const storeMemberships = (...ids: string[]) =>
  server.operator.handleMyTeam({ myTeams: ids.map((id) => ({ id, roles: '' })), prepareRecordsOnly: false });

test('teams that can’t be loaded aren’t taken for none; a refused one leads back to the list', async () => {
  getTeams.mockRejectedValueOnce(new Error('No line'));
  const { screen, button } = await open();
  await expect.element(screen.getByText("Couldn't load Harbour")).toBeVisible();
  expect(getTeams).toHaveBeenCalledOnce();
  await userEvent.click(button('Retry'));
  await expect.element(button('boats')).toBeVisible();
  await expect.element(button('gone')).not.toBeInTheDocument();

  server.client.getTeam = async (id) => apiTeam(id);
  server.client.addToTeam = () =>
    Promise.reject(Object.assign(new Error('No'), { server_error_id: 'api.team.add_members.user_denied' }));
  await userEvent.click(button('boats'));
  await expect
    .poll(() => alertQueue.first()?.message)
    .toBe('You need to be a member of a linked group to join this team.');
  await expect.element(button('boats')).toBeVisible();

  getTeams.mockResolvedValueOnce([]);
  await screen.unmount();
  const { screen: later } = await open();
  await expect.element(later.getByText('No teams are available to join')).toBeVisible();
  expect(roots.resetToHome).not.toHaveBeenCalled();
});

test('whoever is added to a team goes to it once', async () => {
  const { button } = await open();
  await expect.element(button('boats')).toBeVisible();
  await storeMemberships('boats');
  await expect.poll(() => vi.mocked(roots.resetToHome).mock.calls).toHaveLength(1);
  await storeMemberships('yard');
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(roots.resetToHome).toHaveBeenCalledOnce();
  expect(await getCurrentTeamId(server.database)).toBe('boats');
});

test('a server with a current team keeps it', async () => {
  await storeMemberships('boats', 'yard');
  await setCurrentTeamId(server.operator, 'yard');
  await open();
  await expect.poll(() => vi.mocked(roots.resetToHome).mock.calls).toHaveLength(1);
  expect(await getCurrentTeamId(server.database)).toBe('yard');
});
