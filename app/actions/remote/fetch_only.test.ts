import { expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { VL_TABLES } from '@/constants/database';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiTeam } from '@/types/team';
import * as bookmark from './bookmark';
import { fetchCategories } from './category';
import { updateChannelMemberSchemeRoles } from './channel';
import { addMembersToChannel, joinChannel } from './channel_membership';
import { fetchDataRetentionPolicy } from './data_retention';
import * as channel from './load_channels';
import * as post from './post';
import { fetchRoles } from './role';
import { fetchStatusByIds } from './status';
import * as team from './team';
import * as user from './user';
import * as userList from './user_list';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getStore, getAnn, getBob, getBoats } = openTestChannels();

/** All stored rows, with changes that are prepared but not written. */
async function readAll(): Promise<string> {
  const { database } = getStore();
  const tables = Object.values(VL_TABLES.SERVER).map(async (name) => {
    const table = database.get(name);
    const records = await table.query().fetch();
    return records.map((record) => [name, ...table.columns.map((column) => record.columnValue(column))].join(' '));
  });
  return (await Promise.all(tables)).flat().sort().join('\n');
}

test('with "fetchOnly", actions store nothing; without it, they do', async () => {
  const { url } = server;
  const ann = getAnn();
  const { id: boats, team_id: harbour } = getBoats();
  const { bookmarks: [first, second] = [] } = await bookmark.fetchChannelBookmarks(url, boats);
  const lakes = await ann.ask<ApiTeam>('POST', '/teams', { name: 'lakes', display_name: 'Lakes' });
  const pier = { team_id: harbour, name: 'pier', display_name: 'Pier', type: 'O' };
  const { id: pierId } = await ann.ask<ApiChannel>('POST', '/channels', pier);
  const root = await ann.post(boats, 'root');
  await ann.post(boats, 'reply', { root_id: root.id });
  const last = await ann.post(boats, 'last');
  const [cleo = '', dan = '', eve = ''] = (
    await ann.ask<{ id: string }[]>('POST', '/users/usernames', ['cleo', 'dan', 'eve'])
  ).map(({ id }) => id);
  const mine = await getBob().ask<ApiChannel[]>('GET', '/users/me/channels');
  const memberships = await getBob().ask<ApiChannelMembership[]>('GET', `/users/me/teams/${harbour}/channels/members`);
  const groups = mine.flatMap(({ id, type }) => (type === 'G' ? id : []));
  await ann.ask('PUT', `/channels/${boats}/members/${getBob().id}/schemeRoles`, {
    scheme_user: true,
    scheme_admin: true,
  });
  const member = { userId: dan, isSchemeUser: true, isSchemeAdmin: true };

  type Call = (only: { fetchOnly: boolean }) => Promise<unknown>;
  const calls: Record<string, Call> = {
    fetchProfiles: (only) => userList.fetchProfiles(url, { page: 7, perPage: 1, ...only }),
    fetchProfilesInTeam: (only) => userList.fetchProfilesInTeam(url, harbour, { page: 8, perPage: 1, ...only }),
    fetchProfilesNotInChannel: (only) =>
      userList.fetchProfilesNotInChannel(url, harbour, { channelId: pierId, page: 9, perPage: 1, ...only }),
    fetchChannelBookmarks: (only) => bookmark.fetchChannelBookmarks(url, boats, only),
    createChannelBookmark: (only) =>
      bookmark.createChannelBookmark(url, boats, { ...only, display_name: `Map ${only.fetchOnly}`, link_url: url }),
    editChannelBookmark: (only) =>
      bookmark.editChannelBookmark(url, { channel_id: boats, id: first?.id ?? '', display_name: 'Tide' }, only),
    deleteChannelBookmark: (only) =>
      bookmark.deleteChannelBookmark(url, boats, { bookmarkId: (only.fetchOnly ? second : first)?.id ?? '', ...only }),
    fetchCategories: (only) => fetchCategories(url, harbour, only),
    fetchDataRetentionPolicy: (only) => fetchDataRetentionPolicy(url, only),
    fetchChannelStats: (only) => channel.fetchChannelStats(url, boats, only),
    fetchMemberInChannel: (only) => channel.fetchMemberInChannel(url, boats, { userId: cleo, ...only }),
    updateChannelMemberSchemeRoles: (only) => updateChannelMemberSchemeRoles(url, boats, { ...member, ...only }),
    fetchPostThread: (only) => post.fetchPostThread(url, root.id, only),
    fetchPostsBefore: (only) => post.fetchPostsBefore(url, boats, { postId: last.id, perPage: 2, ...only }),
    fetchPostsForChannel: (only) => post.fetchPostsForChannel(url, boats, only),
    fetchPostsForUnreadChannels: (only) =>
      post.fetchPostsForUnreadChannels(url, [{ id: harbour }], { channels: mine, memberships, ...only }),
    fetchRoles: (only) => fetchRoles(url, { user: { roles: 'team_admin' }, ...only }),
    fetchUsersByUsernames: (only) => user.fetchUsersByUsernames(url, ['eve'], only),
    fetchStatusByIds: (only) => fetchStatusByIds(url, [eve], only),
    fetchProfilesPerChannels: (only) => user.fetchProfilesPerChannels(url, [boats], only),
    fetchProfilesInGroupChannels: (only) => user.fetchProfilesInGroupChannels(url, groups, only),
    updateAllUsersSince: (only) => user.updateAllUsersSince(url, 1, { loadStart: Date.now(), ...only }),
    getTeamMembersByIds: (only) => team.getTeamMembersByIds(url, harbour, { userIds: [cleo], ...only }),
    addUsersToTeam: (only) => team.addUsersToTeam(url, harbour, { userIds: [dan], ...only }),
    joinChannel: (only) => joinChannel(url, harbour, { channelId: pierId, ...only }),
    fetchChannelCreator: (only) => channel.fetchChannelCreator(url, pierId, only),
    addMembersToChannel: (only) => addMembersToChannel(url, pierId, { userIds: [cleo], ...only }),
    addCurrentUserToTeam: (only) => team.addCurrentUserToTeam(url, lakes.id, only),
    removeCurrentUserFromTeam: (only) => team.removeCurrentUserFromTeam(url, lakes.id, only),
  };

  const run = async (fetchOnly: boolean) => {
    const storing: string[] = [];
    let before = await readAll();
    for (const [name, call] of Object.entries(calls)) {
      const { error }: { error?: unknown } = Object(await call({ fetchOnly }));
      if (error) storing.push(`${name}: ${error}`);
      const after = await readAll();
      if (after !== before) storing.push(name);
      before = after;
    }
    return storing;
  };
  expect(await run(true)).toEqual([]);
  expect(await run(false)).toEqual(Object.keys(calls));
});
