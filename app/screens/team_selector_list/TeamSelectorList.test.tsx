import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { apiTeam } from '@/database/testing/test_records';
import * as navigation from '@/navigation/navigation';
import { TeamSelectorList } from './TeamSelectorList';

vi.mock('@/navigation/navigation', { spy: true });

test('teams are found by both of their names, and one is picked once', async () => {
  vi.mocked(navigation.popTopScreen).mockResolvedValue();
  const server = await openTestServer();
  const selectTeam = vi.fn();
  const teams = [
    apiTeam('t1', { display_name: 'Developers', name: 'tools' }),
    apiTeam('t2', { display_name: 'developers', name: 'developers' }),
    apiTeam('t3', { display_name: 'Harbour', name: 'Devon' }),
  ];
  const screen = await render(
    server.frame(
      <View style={{ height: 800 }}>
        <TeamSelectorList componentId="TeamSelectorList" teams={teams} selectTeam={selectTeam} />
      </View>,
    ),
  );
  const rows = () =>
    [...screen.container.querySelectorAll('[data-testid^="team_list.team_list_item."][role]')].map((row) =>
      row.getAttribute('data-testid')?.slice(-2),
    );
  const search = screen.getByRole('searchbox');
  await expect.element(search).toHaveFocus();
  for (const [term, found] of [
    ['Dev', ['t1', 't3']],
    ['Dev ', []],
    ['', ['t1', 't2', 't3']],
  ] as const) {
    await search.fill(term);
    await expect.poll(rows).toEqual(found);
  }
  await userEvent.dblClick(screen.getByRole('button', { name: 'Harbour' }));
  expect(selectTeam.mock.calls).toEqual([['t3']]);
  expect(navigation.popTopScreen).toHaveBeenCalledOnce();
  await server.close();
});
