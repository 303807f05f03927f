/*
 * Plays team events through from the server to the database. Ann changes teams and members through
 * the server's API, and Bob's app receives the events and stores the result. A test waits with
 * `hear` for the event it caused before it reads the tables, since storing happens some time after
 * the request is answered. Every test begins with a second team, Lakes, which Bob hasn't joined
 * yet.
 */
import { DeviceEventEmitter } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { handleTeamChange } from '@/actions/remote/team';
import { openTestChannels } from '@/actions/testing/test_channels';
import { Events } from '@/constants';
import { WebsocketEvents } from '@/constants/websocket_events';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { getCurrentChannelId, getCurrentTeamId } from '@/database/queries/system';
import { dismissAllModalsAndPopToRoot } from '@/navigation/navigation';
import type { ApiTeam } from '@/types/team';

// Vitest moves `vi.mock` calls above the imports, so the factories can't use imported names and
// load their module themselves.
vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
// Without a factory, the exports become mock functions that do nothing, which lets a test check
// that the screens were closed.
vi.mock('@/navigation/navigation');
vi.mock('@/utils/log');

const { ADDED_TO_TEAM, DELETE_TEAM, LEAVE_TEAM, RESTORE_TEAM, UPDATE_TEAM } = WebsocketEvents;
const { server, getStore, getAnn, getBoats, getBob, fault, hear, read, requests } = openTestChannels();

let lakes: ApiTeam;
beforeEach(async () => {
  lakes = await getAnn().ask('POST', '/teams', { name: 'lakes', display_name: 'Lakes' });
});

/**
 * Ann does this, so for Bob's app it is a change that comes from somebody else.
 */
const add = () => getAnn().ask('POST', `/teams/${lakes.id}/members`, { user_id: getBob().id });
const remove = () => getAnn().fetch('DELETE', `/teams/${lakes.id}/members/${getBob().id}`);
/** The team's name with the number of its stored channels. */
const teams = () =>
  read(`select t.display_name, (select count(*) from Channel c join MyChannel using (id) where c.team_id = t.id)
        from Team t join MyTeam using (id) where t.id = '${lakes.id}'`);

test('a team comes and changes; who is taken out of it is told', async () => {
  const emit = vi.spyOn(DeviceEventEmitter, 'emit');
  // Remembered to check at the end that Bob lands in the team he started from.
  const harbourId = await getCurrentTeamId(getStore().database);
  await add();
  await hear(ADDED_TO_TEAM);
  // The 2 shows that the team's channels were stored along with the team, not just its name.
  expect(await teams()).toEqual(['Lakes 2']);
  await getAnn().ask('PUT', `/teams/${lakes.id}/patch`, { display_name: 'Ponds' });
  await hear(UPDATE_TEAM);
  expect(await teams()).toEqual(['Ponds 2']);

  // Lakes must be the open team before Bob is removed; otherwise there would be no screen to close
  // and no team to return to.
  await handleTeamChange(server.url, lakes.id);
  await remove();
  await hear(LEAVE_TEAM);
  // The name is the changed one, so the rename had reached the database before the team was left.
  expect(emit).toHaveBeenCalledWith(Events.LEAVE_TEAM, 'Ponds');
  expect(dismissAllModalsAndPopToRoot).toHaveBeenCalled();
  // No rows for Lakes are left, and the first team is the current one again.
  expect([await teams(), await getCurrentTeamId(getStore().database)]).toEqual([[], harbourId]);
});

test('who is taken out of their only team leaves its channel', async () => {
  // A channel must be open, or the check below would hold without any work done.
  await setCurrentChannelId(getStore().operator, getBoats().id);
  await getAnn().fetch('DELETE', `/teams/${getBoats().team_id}/members/${getBob().id}`);
  await hear(LEAVE_TEAM);
  expect(await getCurrentChannelId(getStore().database)).toBe('');
});

test('who is removed while the team still loads isn’t in it', async () => {
  // The slow answer keeps the joining unfinished long enough for the removal to overtake it.
  await fault('GET', 'categories', { delay: 300 });
  await add();
  // Not awaited yet: the removal has to happen while this event is still being handled.
  const added = hear(ADDED_TO_TEAM);
  // Seeing the request proves that loading has begun. Removing Bob earlier would test a different
  // order.
  await expect.poll(requests).toContainEqual(expect.stringContaining('categories'));
  await remove();
  await hear(LEAVE_TEAM);
  // The late joining must also be over before the check, as it is what could write the team back.
  await added;
  expect(await teams()).toEqual([]);
});

test('an archived team goes, and comes back when it is restored', async () => {
  await add();
  await hear(ADDED_TO_TEAM);
  await getAnn().fetch('DELETE', `/teams/${lakes.id}`);
  await hear(DELETE_TEAM);
  // Bob's membership wasn't touched, yet the archived team is deleted from his device.
  expect(await teams()).toEqual([]);
  await getAnn().fetch('POST', `/teams/${lakes.id}/restore`);
  await hear(RESTORE_TEAM);
  // Both channels are back too, so restoring loads the team as joining does.
  expect(await teams()).toEqual(['Lakes 2']);
});
