/*
 * Runs `useMembers` with its real paging, search and event hooks against a small simulated server.
 * `people` and `admins` are that server's state: the spies read them on each request, so a test
 * first changes them and then emits the event that makes the hook read again. Results arrive
 * asynchronously, hence the polling. Every test starts from `openList`, with the first page of 60
 * loaded.
 */
import { DeviceEventEmitter } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { createProfiles } from '@/components/user_list/user_sections';
import { Events } from '@/constants';
import type { RoleChange } from '@/constants/events';
import { apiMember, apiUser } from '@/database/testing/test_records';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { showRemoveChannelUserSnackbar } from '@/navigation/snack_bar';
import type { ApiUser } from '@/types/user';
import { useMembers } from './use_members';

// With `spy`, the module keeps its real code but its functions can be observed. The setup below
// replaces the one that shows the snackbar.
vi.mock('@/navigation/snack_bar', { spy: true });

const { getServer } = openTestPostScreens({});
let people: ApiUser[];
let admins: string[];

beforeEach(() => {
  // The ids run from user100 to user229, which makes pages of 60, 60 and 10.
  people = Array.from({ length: 130 }, (_, index) => apiUser(`user${100 + index}`));
  // By its place in `people` this user would be on the third page. Being an administrator puts it
  // first on page 0.
  admins = ['user220'];
  // Resetting drops the calls counted in the previous test, which the `toHaveBeenCalledOnce`
  // checks depend on.
  vi.mocked(showRemoveChannelUserSnackbar).mockReset().mockResolvedValue();
  const { client } = getServer();
  // The sort is stable, so people of equal rank keep their order in `people`.
  const rank = ({ id }: ApiUser) => (admins.includes(id) ? 0 : 1);
  vi.spyOn(client, 'getProfilesInChannel').mockImplementation(async (_id, options) =>
    people
      .toSorted((one, other) => rank(one) - rank(other))
      .slice(Number(options?.page) * 60)
      .slice(0, 60),
  );
  vi.spyOn(client, 'searchUsers').mockImplementation(async (term) => people.filter(({ id }) => id.includes(term)));
  vi.spyOn(client, 'getChannelMembersByIds').mockImplementation(async (_id, userIds) =>
    userIds.map((user_id) => apiMember('c1', { user_id, scheme_admin: admins.includes(user_id) })),
  );
});

async function openList() {
  const { result } = await renderHook(() => useMembers('c1', 't1', 'username'), {
    wrapper: ({ children }) => getServer().frame(children),
  });
  const count = () => result.current.profiles.length;
  // Waits for the page that the hook requests by itself when it is mounted.
  await expect.poll(count).toBe(60);
  return { result, count };
}

test.each(['getProfilesInChannel', 'getChannelMembersByIds'] as const)(
  'a page whose %s fails is asked for again, and only a short one is the last',
  async (request) => {
    const { result, count } = await openList();
    // Just the next request fails, so the same page succeeds when it is asked for again.
    vi.mocked(getServer().client[request]).mockRejectedValueOnce(new Error('offline'));
    await result.current.fetchMore();
    await expect.poll(() => result.current.hasFailed).toBe(true);

    // The first attempt repeats page 1 and the second gets page 2, whose 10 users mark the end.
    // The other two send nothing. With the opening page and the failed request that makes four
    // calls.
    for (let attempt = 0; attempt < 4; attempt++) await result.current.fetchMore();
    await expect.poll(count).toBe(130);
    expect(getServer().client.getProfilesInChannel).toHaveBeenCalledTimes(4);
  },
);

test('nobody is missed when a change shifts the server’s pages, and all stand in its order', async () => {
  const { result, count } = await openList();
  const ids = () => result.current.profiles.map(({ id }) => id);
  const changeRole = (change: RoleChange) => {
    admins = change.schemeAdmin ? [change.userId] : [];
    DeviceEventEmitter.emit(Events.MANAGE_USER_CHANGE_ROLE, change);
  };
  // Without its role, user220 moves from the top of page 0 to near the end, so the pages after it
  // shift.
  changeRole({ userId: 'user220', schemeAdmin: false });
  // This comes while page 0 is being read for the role change, so that answer is dropped and the
  // page is requested once more.
  DeviceEventEmitter.emit(Events.REMOVE_USER_FROM_CHANNEL, people.shift()?.id);
  // The new page 0 holds user101 to user160. User220, known from before, stays listed behind them,
  // which makes 61.
  await expect.poll(count).toBeGreaterThan(60);
  for (let page = 0; page < 3; page++) await result.current.fetchMore();
  await expect.poll(ids).toEqual(people.map(({ id }) => id));
  changeRole({ userId: 'user200', schemeAdmin: true }); // found by a search
  await expect.poll(() => ids().slice(0, 2)).toEqual(['user200', 'user101']);
  await expect.poll(() => showRemoveChannelUserSnackbar).toHaveBeenCalledOnce(); // it waits for a closing profile
});

test('who comes and goes by the hand of others does so in the open list, without a word', async () => {
  const { result } = await openList();
  // Index 0 belongs to user220.
  const first = () => result.current.profiles[1]?.id; // below the administrator
  const tell = (change: { userId: string; isMember: boolean; channelId?: string }) =>
    DeviceEventEmitter.emit(Events.CHANNEL_MEMBER_CHANGED, { serverUrl: SERVER, channelId: 'c1', ...change });
  // The server must know the newcomer before the event, since the event makes the hook read page 0
  // again.
  people.unshift(apiUser('fay'));
  tell({ userId: 'fay', isMember: true });
  await expect.poll(first).toBe('fay');
  // Another channel's event must be ignored, so fay has to stay.
  tell({ userId: 'fay', isMember: false, channelId: 'c2' });
  // `people` still contains user100, like an answer that was on its way before the change. The
  // hook has to hide the user itself.
  tell({ userId: 'user100', isMember: false });
  await expect.poll(() => result.current.profiles[2]?.id).toBe('user101');
  expect(first()).toBe('fay');
  tell({ userId: 'user100', isMember: true });
  await expect.poll(() => result.current.profiles[2]?.id).toBe('user100');
  expect(showRemoveChannelUserSnackbar).not.toHaveBeenCalled();
});

test('who left while the line was down is gone from the open list once it is back', async () => {
  const { result, count } = await openList();
  await result.current.fetchMore();
  await expect.poll(count).toBe(120);
  // One leaves from each loaded page, so checking the first page alone wouldn't be enough.
  people = people.filter(({ id }) => !['user100', 'user180'].includes(id));
  WebsocketManagerSingleton.getConnectedSubject(SERVER).next('connected');
  const others = people.map(({ id }) => id).filter((id) => !admins.includes(id));
  // Of the 128 people left, the two pages that were open are read again: the administrator and 119
  // others. The third page stays unread.
  await expect.poll(() => result.current.profiles.map(({ id }) => id)).toEqual([...admins, ...others.slice(0, 119)]);
});

test('members found beyond the loaded pages have their roles, and show what is done to them', async () => {
  const { result } = await openList();
  // Leaves three matches for the search. Comparing as text works because the ids are equally long.
  people = people.filter(({ id }) => id <= 'user222');
  const shown = () =>
    createProfiles(result.current.profiles, result.current.memberships).map(
      ({ id, scheme_admin }) => `${id}${scheme_admin ? ' admin' : ''}`,
    );
  // The capital checks that case doesn't matter. The longer timeout leaves room for the typing
  // delay before the search.
  result.current.search.setText('User22');
  await expect.poll(shown, { timeout: 10_000 }).toEqual(['user220 admin', 'user221', 'user222']);

  // `admins` is left as it is, so the role can show only if the event outweighs what the server
  // returned.
  DeviceEventEmitter.emit(Events.MANAGE_USER_CHANGE_ROLE, { userId: 'user221', schemeAdmin: true });
  // Somebody who is in neither list causes no message, so the single call expected below is for
  // user222.
  DeviceEventEmitter.emit(Events.REMOVE_USER_FROM_CHANNEL, 'stranger');
  DeviceEventEmitter.emit(Events.REMOVE_USER_FROM_CHANNEL, 'user222');
  await expect.poll(shown).toEqual(['user220 admin', 'user221 admin']);
  await expect.poll(() => showRemoveChannelUserSnackbar).toHaveBeenCalledOnce();
});
