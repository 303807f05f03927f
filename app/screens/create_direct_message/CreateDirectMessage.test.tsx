import { ConnectionError } from '@platform/http/connection_error';
import { alertQueue } from '@platform/react_native/alert';
import { View } from 'react-native';
import { of } from 'rxjs';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import * as actions from '@/actions/remote/direct_channel';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { observeTutorialWatched } from '@/database/queries/app/global';
import { apiChannel, apiUser } from '@/database/testing/test_records';
import * as navigation from '@/navigation/navigation';
import { setLogSink } from '@/utils/log';
import { CreateDirectMessage } from './CreateDirectMessage';

vi.mock('@/navigation/navigation', { spy: true });
vi.mock('@/database/queries/app/global', { spy: true });
vi.mock('@/actions/remote/direct_channel', { spy: true });
vi.mock('@/actions/remote/channel_switch', { spy: true });
setLogSink(() => {}); // no server answers here

const others = ['al', 'bea', 'cy', 'di', 'eli', 'flo', 'gil', 'hal'];
const people = ['me', ...others].map((id) => apiUser(id));
let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  vi.mocked(navigation.dismissModal).mockResolvedValue();
  vi.mocked(navigation.setButtons).mockReturnValue();
  vi.mocked(observeTutorialWatched).mockReturnValue(of(true));
  vi.mocked(actions.makeGroupChannel).mockResolvedValue({ data: apiChannel('group') });
  vi.mocked(actions.makeDirectChannel).mockResolvedValue({ data: apiChannel('direct') });
  vi.mocked(switchToChannelById).mockResolvedValue({});
  server = await openTestServer();
  await server.setConfig({ RestrictDirectMessage: 'any' });
  server.client.getProfiles = vi.fn(async ({ page = 0 } = {}) => (page ? [] : people));
});
afterEach(async () => {
  alertQueue.reset();
  await server.close();
  vi.clearAllMocks();
});

async function open() {
  const screen = await render(
    server.frame(
      <View style={{ height: 1200 }}>
        <CreateDirectMessage componentId="CreateDirectMessage" />
      </View>,
    ),
  );
  const row = (name: string) => screen.getByRole('checkbox', { name, exact: true });
  return { screen, row, search: screen.getByRole('searchbox'), start: screen.getByText('Start Conversation') };
}

test('up to seven people come into a group message; a failure leaves them picked', async () => {
  const { screen, row, start } = await open();
  const limit = screen.getByText('Group messages are limited to 7 members');
  for (const name of others.slice(0, 7)) await userEvent.click(row(name));
  await expect.element(limit).toBeVisible();
  await userEvent.click(row('hal'));
  await expect.element(row('hal')).not.toBeChecked();
  await userEvent.click(row('al'));
  await expect.element(limit).not.toBeInTheDocument();

  vi.mocked(actions.makeGroupChannel).mockResolvedValueOnce({
    error: new ConnectionError('connection', 'The connection was lost'),
  });
  await userEvent.click(start);
  await expect.poll(() => alertQueue.first()?.message).toMatch(/^We couldn't open a group message/);
  expect(navigation.dismissModal).not.toHaveBeenCalled();
  await screen.unmount(); // as a banner's tap does
  await open();
  await expect.element(row('bea')).toBeChecked();
  await userEvent.click(start);
  await expect.poll(() => vi.mocked(navigation.dismissModal).mock.calls).toHaveLength(1);
  expect(vi.mocked(actions.makeGroupChannel).mock.calls).toEqual(
    Array(2).fill([SERVER, others.slice(1, 7), { shouldSwitchToChannel: false }]),
  );
  expect(switchToChannelById).toHaveBeenCalledExactlyOnceWith(SERVER, 'group');
});

test('usernames come first in a search, which ends with a pick; one’s own row opens at once', async () => {
  const found = [apiUser('zoe', { nickname: 'alma' }), apiUser('me', { nickname: 'al' }), apiUser('al')];
  server.client.searchUsers = vi.fn(async () => found);
  const { screen, row, search } = await open();
  const names = () =>
    screen
      .getByRole('checkbox')
      .elements()
      .map((one) => one.getAttribute('data-testid')?.split('.').at(-1));
  await search.fill('al');
  await expect.poll(names).toEqual(['al', 'zoe', 'me']);
  expect(server.client.searchUsers).toHaveBeenCalledWith('al', { allow_inactive: true });
  await userEvent.click(row('al'));
  await expect.element(search).toHaveValue('');
  await search.fill('al');
  await expect.poll(names).toEqual(['al', 'zoe']);

  await search.fill('');
  await userEvent.click(row('me (you)'));
  await expect
    .poll(() => vi.mocked(actions.makeDirectChannel).mock.calls)
    .toEqual([[SERVER, 'me', { displayName: 'me', shouldSwitchToChannel: false }]]);
  await expect.poll(() => vi.mocked(navigation.dismissModal).mock.calls).toHaveLength(1);
});

test('only the team is there where the server says nothing else; what fails can be tried again', async () => {
  await server.setConfig({ RestrictDirectMessage: 'team' });
  await setCurrentTeamId(server.operator, 't1');
  const getProfilesInTeam = vi.fn(async (_team: string, { page = 0 } = {}) => (page ? [] : people));
  getProfilesInTeam.mockRejectedValueOnce(new Error('No line'));
  server.client.getProfilesInTeam = getProfilesInTeam;
  const screen = await render(
    server.frame(
      <View style={{ height: 800 }}>
        <CreateDirectMessage componentId="CreateDirectMessage" />
      </View>,
    ),
  );
  await expect.element(screen.getByText('This couldn’t be loaded')).toBeVisible();
  expect(getProfilesInTeam).toHaveBeenCalledOnce();
  await userEvent.click(screen.getByRole('button', { name: 'Retry' }));
  await expect.element(screen.getByRole('checkbox', { name: 'bea' })).toBeVisible();
  expect(getProfilesInTeam.mock.lastCall).toMatchObject(['t1', { page: 0 }]);
  expect(server.client.getProfiles).not.toHaveBeenCalled();
});
