/*
 * Runs the team sidebar against a test server, in a real browser. The tests store teams, channels
 * and preferences, render the sidebar and then read names and badges from the page. They cover the
 * order and news of teams, two switches in quick succession, the sidebar's width and scrolling to
 * the current team. Many checks poll, because changes in the database reach the page with a delay.
 */
import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { Events } from '@/constants';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { getCurrentTeamId } from '@/database/queries/system';
import { newPost, save } from '@/database/testing/test_database';
import { storeChannels, storeTeams } from '@/screens/testing/test_sidebar';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { TeamSidebar } from './TeamSidebar';

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  server = await openTestServer();
});
afterEach(async () => {
  // The store outlives a single test, so the permission to join other teams would otherwise carry
  // over to the next one.
  EphemeralStoreSingleton.reset();
  await server.close();
});

const muted = { mark_unread: 'mention' } as const;

test('teams stand in the user’s order, with what is new in those that aren’t open', async () => {
  await storeTeams(server, ['t1', 't2', 't3', 't4', 't5']);
  // The two channels of `t2` add up to 60 + 50 = 110 mentions, shown as "99+". Neither the muted
  // channel of `t4` nor the deleted one of `t5` counts, despite 7 mentions each. The 5 mentions in
  // `t1` stay hidden while that team is open.
  await storeChannels(
    server,
    ['c1', { team_id: 't1' }, { mention_count: 5 }],
    ['c2', { team_id: 't2' }, { mention_count: 60 }],
    ['c3', { team_id: 't2' }, { mention_count: 50 }],
    ['c4', { team_id: 't3', total_msg_count: 1 }],
    ['c5', { team_id: 't4', total_msg_count: 1 }, { mention_count: 7, notify_props: muted }],
    ['c6', { team_id: 't5', delete_at: 5 }, { mention_count: 7 }],
    ['c7', { team_id: 't5' }],
  );
  // The order holds an unknown team, an empty entry and a repeated one, and all three are passed
  // over. That leaves `t3` and `t1`, and the teams it doesn't name come after them.
  const order = { category: 'teams_order', name: '', user_id: 'me', value: 't3,t9,,t1,t3' };
  await server.operator.handlePreferences({ preferences: [order], prepareRecordsOnly: false });
  const { getByRole, getByTestId } = await render(server.frame(<TeamSidebar iconPad hasMoreThanOneTeam />));
  /** The name and the badge of each team. An empty badge is a dot. */
  const teams = () =>
    getByTestId('team_sidebar')
      .getByRole('button')
      .elements()
      .map((button) =>
        [button.ariaLabel, button.nextElementSibling?.textContent.trim()].filter((text) => text !== undefined),
      );
  await expect
    .poll(teams)
    .toEqual([['Team t3, unread', ''], ['Team t1'], ['Team t2, 110 mentions', '99+'], ['Team t4'], ['Team t5']]);

  // A post that failed to send marks its team as unread, even though the channel has no new
  // messages.
  const unsent = { channelId: 'c7', pendingPostId: 'me:1', props: { failed: true } };
  await save(server.database, newPost(server.database, 'me:1', unsent));
  await expect.poll(() => teams()[4]).toEqual(['Team t5, unread', '']);

  // The name is matched as a part of the label, so this finds "Team t2, 110 mentions" and still
  // does once the mentions are gone.
  await userEvent.click(getByRole('button', { name: 'Team t2' }));
  await expect.element(getByRole('button', { name: 'Team t2' })).toHaveAttribute('aria-current', 'true');
  expect(await getCurrentTeamId(server.database)).toBe('t2');
  // Now that another team is open, the 5 mentions of `t1` come to light.
  await expect.poll(() => teams()[1]).toEqual(['Team t1, 5 mentions', '5']);
});

test('a tap on the current team takes back the one before it', async () => {
  await storeTeams(server, ['t1', 't2']);
  const switching: boolean[] = [];
  const subscription = DeviceEventEmitter.addListener(Events.TEAM_SWITCH, (is: boolean) => switching.push(is));
  const { getByRole } = await render(server.frame(<TeamSidebar iconPad hasMoreThanOneTeam />));
  const current = getByRole('button', { name: 'Team t1' });
  await expect.element(current).toHaveAttribute('aria-current', 'true');
  // Both clicks are sent without waiting in between, so the second comes while the switch to `t2`
  // is still under way. `userEvent` would have to be awaited and could let the first switch
  // finish.
  for (const team of [getByRole('button', { name: 'Team t2' }), current]) {
    team.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  }
  // Each switch reports its start and its end. The second starts after the first has ended, and so
  // the team pressed last is the one that stays.
  await expect.poll(() => switching).toEqual([true, false, true, false]);
  expect(await getCurrentTeamId(server.database)).toBe('t1');
  subscription.remove();
});

test('a single team takes no room; more can be joined where there are more', async () => {
  await storeTeams(server, ['t1']);
  const { getByRole, getByTestId, rerender } = await render(
    server.frame(<TeamSidebar iconPad={false} hasMoreThanOneTeam={false} />),
  );
  // Measured from the page at each poll, since the width follows a change of properties with a
  // delay.
  const width = () => getByTestId('team_sidebar').element().clientWidth;
  await expect.poll(width).toBe(0);
  await rerender(server.frame(<TeamSidebar iconPad={false} hasMoreThanOneTeam />));
  await expect.poll(width).toBe(72);
  await expect.element(getByRole('button', { name: 'Join Another Team' })).not.toBeInTheDocument();
  // The button appears through this change in the store alone, without another `rerender`.
  EphemeralStoreSingleton.setCanJoinOtherTeams(SERVER, true);
  await expect.element(getByRole('button', { name: 'Join Another Team' })).toBeVisible();
});

test('among many teams the current one is in view', async () => {
  // Twenty items of 60 need 1200, three times the 400 of the box below, so the list has to scroll.
  // The ids run from `t10` to `t29`: with two digits each, no name is the beginning of another,
  // which would make the search by name ambiguous.
  await storeTeams(
    server,
    Array.from({ length: 20 }, (_, index) => `t${index + 10}`),
  );
  const { getByRole } = await render(
    server.frame(
      <div style={{ display: 'flex', height: 400 }}>
        <TeamSidebar iconPad hasMoreThanOneTeam />
      </div>,
    ),
  );
  // The first team lies near the end of the list and the second near its start, so scrolling is
  // tried in both directions.
  for (const id of ['t28', 't11']) {
    await setCurrentTeamId(server.operator, id);
    await expect.element(getByRole('button', { name: `Team ${id}` })).toBeInViewport({ ratio: 0.99 });
  }
});
