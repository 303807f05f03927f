/*
 * Runs the join screen in a browser against a test server whose team pages are faked, and follows
 * it from the first page to the joining of a team. The user is already in one team and the two
 * pages overlap by one, so the test covers both filtering and removal of duplicates.
 */
import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import * as actions from '@/actions/remote/team';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { apiTeam, apiTeamMember } from '@/database/testing/test_records';
import * as navigation from '@/navigation/navigation';
import { setLogSink } from '@/utils/log';
import { JoinTeam } from './JoinTeam';

// With `spy`, the real functions stay in place and their calls are recorded. The test replaces
// just those that it names.
vi.mock('@/navigation/navigation', { spy: true });
vi.mock('@/actions/remote/team', { spy: true });
setLogSink(() => {}); // no server answers here

test('all teams but the user’s own come as one scrolls, each once, and a joined one opens', async () => {
  vi.mocked(navigation.dismissModal).mockResolvedValue();
  vi.mocked(actions.addCurrentUserToTeam).mockResolvedValue({ member: apiTeamMember('team61') });
  vi.mocked(actions.handleTeamChange).mockResolvedValue({});
  const server = await openTestServer();
  await server.operator.handleMyTeam({ myTeams: [{ id: 'team1', roles: '' }], prepareRecordsOnly: false });
  // Builds consecutive teams: `page(59, 4)` gives team59 to team62, so team59 is on both pages.
  const page = (from: number, count: number) =>
    Array.from({ length: count }, (_, index) => apiTeam(`team${from + index}`));
  // A new team has pushed the last team of the first page to the second one.
  const getTeams = vi
    .spyOn(server.client, 'getTeams')
    .mockImplementation(async ({ page: number = 0 } = {}) => (number ? page(59, 4) : page(0, 60)));

  const screen = await render(
    server.frame(
      <View style={{ height: 800 }}>
        <JoinTeam componentId="JoinTeam" closeButtonId="close" />
      </View>,
    ),
  );
  // A locator searches anew at each use, so it can be made before team61 is loaded.
  const last = screen.getByRole('button', { name: 'team61', exact: true });
  const list = screen.getByTestId('team_list.flat_list');
  await expect.element(screen.getByRole('button', { name: 'team0', exact: true })).toBeVisible();
  expect(getTeams).toHaveBeenCalledOnce();
  // The list grows as pages arrive, so each poll scrolls again. The browser limits the large
  // offset to the current end.
  await expect
    .poll(
      () => {
        list.element().scrollTop = 100_000;
        return last.query();
      },
      { timeout: 10_000 },
    )
    .not.toBeNull();
  // team59 came twice but has one button, and team1 is missing because the user is in it.
  expect(screen.getByRole('button', { name: 'team59', exact: true }).elements()).toHaveLength(1);
  expect(screen.getByRole('button', { name: 'team1', exact: true }).query()).toBeNull();

  await userEvent.click(last);
  await expect.poll(() => vi.mocked(navigation.dismissModal).mock.calls).toEqual([[{ componentId: 'JoinTeam' }]]);
  expect(actions.handleTeamChange).toHaveBeenCalledExactlyOnceWith(SERVER, 'team61');
  // One request for each page: after the page of 4 teams no third was made.
  expect(getTeams).toHaveBeenCalledTimes(2);
  await server.close();
});
