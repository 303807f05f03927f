/*
 * Renders `TeamList` in a browser with a made-up entry, a database record and a team in the
 * server's form, then checks roles, the chosen row, the separator and the id passed on by a press.
 * A test server is opened before the test and closed after it.
 */
import { View } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { queryTeamsById } from '@/database/queries/team';
import { apiTeam } from '@/database/testing/test_records';
import { TeamList } from './TeamList';

let server: Awaited<ReturnType<typeof openTestServer>>;
beforeEach(async () => {
  server = await openTestServer();
});
afterEach(() => server.close());

test('teams of every origin stand in the list, one of them chosen', async () => {
  const stored = apiTeam('stored', { display_name: 'Stored team' });
  await server.operator.handleTeam({ teams: [stored], prepareRecordsOnly: false });
  // Its id equals the `selectedTeamId` "" below, so this row must be checked. It also stands
  // first, where the separator follows it.
  const all = { id: '', displayName: 'All teams' };
  const sent = apiTeam('sent', { display_name: 'Sent team' });
  const teams = [all, ...(await queryTeamsById(server.database, ['stored']).fetch()), sent];
  const onPress = vi.fn();
  const screen = await render(
    server.frame(
      <View style={{ height: 400 }}>
        <TeamList teams={teams} onPress={onPress} selectedTeamId="" separatorAfterFirstItem />
      </View>,
    ),
  );
  const rows = screen.getByRole('radio');
  // Polls, since the rows may not be drawn yet when `render` resolves.
  await expect.poll(() => rows.elements().map((row) => row.textContent)).toHaveLength(3);
  await expect.element(screen.getByRole('radio', { name: 'All teams' })).toBeChecked();
  await expect.element(screen.getByRole('radio', { name: 'Stored team' })).not.toBeChecked();
  expect(screen.getByRole('separator').elements()).toHaveLength(1);
  await userEvent.click(screen.getByRole('radio', { name: 'Sent team' }));
  expect(onPress.mock.calls).toEqual([['sent']]);
});
