import { DeviceEventEmitter } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { openTestPostScreens } from '@/components/testing/test_post_screens';
import { createProfiles } from '@/components/user_list/user_sections';
import { Events } from '@/constants';
import { apiMember, apiUser } from '@/database/testing/test_records';
import { showRemoveChannelUserSnackbar } from '@/navigation/snack_bar';
import type { ApiUser } from '@/types/user';
import { useMembers } from './use_members';

vi.mock('@/navigation/snack_bar', { spy: true });

const { getServer } = openTestPostScreens({});
let people: ApiUser[];

beforeEach(() => {
  people = Array.from({ length: 130 }, (_, index) => apiUser(`user${100 + index}`));
  vi.mocked(showRemoveChannelUserSnackbar).mockReset().mockResolvedValue();
  const { client } = getServer();
  vi.spyOn(client, 'getProfilesInChannel').mockImplementation(async (_id, options) =>
    people.slice(Number(options?.page) * 60).slice(0, 60),
  );
  vi.spyOn(client, 'searchUsers').mockImplementation(async (term) => people.filter(({ id }) => id.includes(term)));
  vi.spyOn(client, 'getChannelMembersByIds').mockImplementation(async (_id, userIds) =>
    userIds.map((user_id) => apiMember('c1', { user_id, scheme_admin: user_id === 'user220' })),
  );
});

async function openList() {
  const { result } = await renderHook(() => useMembers('c1', 't1', 'username'), {
    wrapper: ({ children }) => getServer().frame(children),
  });
  const count = () => result.current.profiles.length;
  await expect.poll(count).toBe(60);
  return { result, count };
}

test.each(['getProfilesInChannel', 'getChannelMembersByIds'] as const)(
  'a page whose %s fails is asked for again, and only a short one is the last',
  async (request) => {
    const { result, count } = await openList();
    vi.mocked(getServer().client[request]).mockRejectedValueOnce(new Error('offline'));
    await result.current.fetchMore();
    await expect.poll(() => result.current.hasFailed).toBe(true);

    for (let attempt = 0; attempt < 4; attempt++) await result.current.fetchMore();
    await expect.poll(count).toBe(130);
    expect(getServer().client.getProfilesInChannel).toHaveBeenCalledTimes(4);
  },
);

test('nobody is missed when a removal shifts the server’s pages', async () => {
  const { result, count } = await openList();
  DeviceEventEmitter.emit(Events.REMOVE_USER_FROM_CHANNEL, people.shift()?.id);
  for (let page = 0; page < 3; page++) await result.current.fetchMore();
  await expect.poll(count).toBe(129);
});

test('members found beyond the loaded pages have their roles, and show what is done to them', async () => {
  const { result } = await openList();
  people = people.filter(({ id }) => id <= 'user222');
  const shown = () =>
    createProfiles(result.current.profiles, result.current.memberships).map(
      ({ id, scheme_admin }) => `${id}${scheme_admin ? ' admin' : ''}`,
    );
  result.current.search.setText('User22');
  await expect.poll(shown, { timeout: 10_000 }).toEqual(['user220 admin', 'user221', 'user222']);

  DeviceEventEmitter.emit(Events.MANAGE_USER_CHANGE_ROLE, { userId: 'user221', schemeAdmin: true });
  DeviceEventEmitter.emit(Events.REMOVE_USER_FROM_CHANNEL, 'stranger');
  DeviceEventEmitter.emit(Events.REMOVE_USER_FROM_CHANNEL, 'user222');
  await expect.poll(shown).toEqual(['user220 admin', 'user221 admin']);
  await expect.poll(() => showRemoveChannelUserSnackbar).toHaveBeenCalledOnce();
});
