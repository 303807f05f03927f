import { alertQueue } from '@platform/react_native/alert';
import { View } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import * as switching from '@/actions/remote/channel_switch';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { apiChannel, apiMember, apiTeam, apiUser } from '@/database/testing/test_records';
import * as navigation from '@/navigation/navigation';
import { setLogSink } from '@/utils/log';
import { BrowseChannels } from './BrowseChannels';

vi.mock('@/navigation/navigation', { spy: true });
vi.mock('@/actions/remote/channel_switch', { spy: true });

const common = { prepareRecordsOnly: false };
let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  setLogSink(() => {}); // no server answers here
  vi.mocked(navigation.dismissModal).mockResolvedValue();
  vi.mocked(navigation.setButtons).mockReturnValue();
  vi.mocked(switching.switchToChannelById).mockResolvedValue({});
  server = await openTestServer();
  const { operator } = server;
  const channels = [apiChannel('mine')];
  const myChannels = [apiMember('mine', { id: 'mine' })];
  await operator.handleTeam({ teams: [apiTeam('t1', { display_name: 'Harbour' })], ...common });
  await operator.handleChannel({ channels, ...common });
  await operator.handleMyChannel({ channels, myChannels, isCRTEnabled: false, ...common });
  await operator.handleUsers({ users: [apiUser('me')], ...common });
  await setCurrentTeamId(operator, 't1');
});
afterEach(async () => {
  alertQueue.reset();
  setLogSink();
  await server.close();
  vi.clearAllMocks();
});

async function open() {
  const screen = await render(
    server.frame(
      <View style={{ height: 800 }}>
        <BrowseChannels componentId="BrowseChannels" />
      </View>,
    ),
  );
  return { screen, button: (name: string) => screen.getByRole('button', { name, exact: true }) };
}

test('what can’t be loaded is not taken for nothing, in the list and in a search', async () => {
  const getChannels = vi.fn(async () => [apiChannel('mine'), apiChannel('yard')]);
  getChannels.mockRejectedValueOnce(new Error('No line'));
  server.client.getChannels = async (_, { page = 0 } = {}) => (page ? [] : getChannels());
  server.client.autocompleteChannels = vi.fn(async () => [apiChannel('quay'), apiChannel('mine')]);
  vi.mocked(server.client.autocompleteChannels).mockRejectedValueOnce(new Error('No line'));

  const { screen, button } = await open();
  await expect.element(screen.getByText('This couldn’t be loaded')).toBeVisible();
  expect(getChannels).toHaveBeenCalledOnce();
  await userEvent.click(button('Retry'));
  await expect.element(button('yard')).toBeVisible();
  await expect.element(button('mine')).not.toBeInTheDocument();

  await screen.getByRole('searchbox').fill('q');
  await expect.element(button('yard')).not.toBeInTheDocument();
  await userEvent.click(button('Retry'));
  await expect.element(button('quay')).toBeVisible();
  await expect.element(button('mine')).not.toBeInTheDocument();
  await screen.getByRole('searchbox').fill('');
  await expect.element(button('yard')).toBeVisible();
});

test('a channel that can’t be joined leads back to the list; one that can opens in its place', async () => {
  server.client.getChannels = async (_, { page = 0 } = {}) => (page ? [] : [apiChannel('yard')]);
  server.client.addToChannel = () => Promise.reject(new Error('No room'));
  const { button } = await open();
  await userEvent.click(button('yard'));
  await expect.poll(() => alertQueue.first()?.message).toBe('No room');
  expect(navigation.dismissModal).not.toHaveBeenCalled();

  server.client.addToChannel = async (_, id) => apiMember(id);
  server.client.getChannel = async (id) => apiChannel(id);
  await userEvent.click(button('yard'));
  await expect.poll(() => vi.mocked(navigation.dismissModal).mock.calls).toEqual([[{ componentId: 'BrowseChannels' }]]);
  expect(switching.switchToChannelById).toHaveBeenCalledWith(SERVER, 'yard', { teamId: 't1' });
});
