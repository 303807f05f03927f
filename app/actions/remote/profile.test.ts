/*
 * Checks the actions around a user's profile against a test server: picture, custom attributes,
 * memberships and custom status, and also the addresses of files. Most tests call an action and
 * then look at its answer or at the local database. Failures and odd answers are set up with
 * `fault` just before the call they are meant for. The actions report an error in their answer
 * instead of throwing, so the tests read `error` from it.
 */
import { expect, test, vi } from 'vitest';
import { openTestPosts } from '@/actions/testing/test_posts';
import { getRecentCustomStatuses, getRecentReactions } from '@/database/queries/system';
import { getCurrentUser } from '@/database/queries/user';
import type { UserCustomStatus } from '@/types/user';
import { buildAbsoluteUrl, buildFileUrl, uploadFile } from './file';
import * as profile from './profile';
import { removeRecentCustomStatus, updateCustomStatus } from './status';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
// Any path yields the same small picture, so 'me.png' needn't exist.
vi.mock('@platform/files/files', () => ({ read: async () => new Blob(['picture']) }));
vi.mock('@/utils/log');

const { server, getStore, getAnn, fault, read } = openTestPosts();

test('a refused picture is no success, and says why', async () => {
  // An empty answer means success, since a failure would carry `error`.
  expect(await profile.uploadUserProfileImage(server.url, 'me.png')).toEqual({});
  // The status and the message of the server's answer both have to reach the caller, as
  // `status_code` and `message`.
  await fault('POST', 'image', { status: 413, body: { message: 'Too large' } });
  expect((await profile.uploadUserProfileImage(server.url, 'me.png')).error).toMatchObject({
    status_code: 413,
    message: 'Too large',
  });
});

test('attributes come with their fields, empty ones when asked for', async () => {
  const { id: userId = '' } = (await getCurrentUser(getStore().database)) ?? {};
  const { attributes } = await profile.fetchCustomAttributes(server.url, userId);
  // The attributes are keyed by the id of their field, and the values come in the order to be
  // shown, Pier before Boat.
  const fields = Object.values(attributes);
  expect(fields).toMatchObject([
    { name: 'Pier', value: '' },
    { name: 'Boat', value: '', sort_order: 1 },
  ]);
  // Gives Pier the value '2' and leaves Boat empty, so that `filterEmpty` has one attribute to
  // keep and one to drop.
  const changed = fields.map((field) => [field.id, { ...field, value: field.name === 'Pier' ? '2' : '' }]);
  expect(await profile.updateCustomAttributes(server.url, Object.fromEntries(changed))).toEqual({ success: true });
  const filled = await profile.fetchCustomAttributes(server.url, userId, { filterEmpty: true });
  expect(Object.values(filled.attributes)).toMatchObject([{ name: 'Pier', value: '2' }]);
  // Even on failure `attributes` is there as an empty object, so a caller can read it without
  // checking for the error first.
  await fault('GET', 'custom_profile', { status: 400 });
  expect(await profile.fetchCustomAttributes(server.url, userId)).toEqual({ attributes: {}, error: expect.any(Error) });
});

// Vitest spreads each inner array into arguments, hence the double brackets: the values tested are
// an object, a list of two names and the number 4. None of them is a string, so `filterEmpty`
// drops them.
test.each([[{ at: 4 }], [['North', 'South']], [4]])('an attribute that holds %j counts as empty', async (value) => {
  // The fields are replaced as well, so that their ids match the keys 'pier' and 'boat' of the
  // values below.
  await fault('GET', 'attributes/fields', { body: ['pier', 'boat'].map((id) => ({ id, name: id })) });
  await fault('GET', 'users/.*/custom_profile', { body: { pier: value, boat: 'Tern' } });
  const { attributes } = await profile.fetchCustomAttributes(server.url, getAnn().id, { filterEmpty: true });
  expect(Object.keys(attributes)).toEqual(['boat']);
});

test('memberships of a profile are stored', async () => {
  const { id, team_id } = await getAnn().channel('boats');
  await profile.fetchTeamAndChannelMembership(server.url, getAnn().id, { teamId: team_id, channelId: id });
  // Used in both halves of the query, which gives the team's row first and the channel's second.
  // The '1' is how SQLite returns true for `scheme_admin`.
  const of = `where user_id = '${getAnn().id}'`;
  expect(
    await read(
      `select scheme_admin from TeamMembership ${of} union all select channel_id from ChannelMembership ${of}`,
    ),
  ).toEqual(['1', id]);
});

test('a custom status is sent without an end when it stays, and stands first among the recent ones', async () => {
  const tea: UserCustomStatus = { emoji: 'tea', text: 'Tea', duration: 'one_hour', expires_at: '2030-01-01T00:00:00Z' };
  const sail: UserCustomStatus = { emoji: 'sailboat', text: 'At sea', duration: '', expires_at: '' };
  // Returns the status as stored with the current user after the update, not the answer of the
  // action.
  const set = async (status: UserCustomStatus) => {
    await updateCustomStatus(server.url, status);
    return (await getCurrentUser(getStore().database))?.props?.customStatus;
  };
  await set(tea);
  // `expires_at` is gone from a status that has no end, while the empty duration stays.
  expect(await set(sail)).toEqual({ emoji: 'sailboat', text: 'At sea', duration: '' });
  // The same status with another end replaces its earlier entry: the recent ones are Tea and At
  // sea, not Tea twice.
  await set({ ...tea, expires_at: '2031-01-01T00:00:00Z' });
  const recent = async () => (await getRecentCustomStatuses(getStore().database)).map(({ text }) => text);
  expect(await recent()).toEqual(['Tea', 'At sea']);
  // The emoji of a status counts as a recent reaction too. There 'sailboat' is listed as 'boat',
  // although the status itself keeps the name it was given.
  expect(await getRecentReactions(getStore().database)).toEqual(['tea', 'boat']);
  // The status passed here ends in 2030 and the one last set in 2031, so the end plays no part in
  // finding the entry to remove.
  await removeRecentCustomStatus(server.url, tea);
  expect(await recent()).toEqual(['At sea']);
});

test('addresses of files', () => {
  const file = `${server.url}/api/v4/files/f`;
  // The optional number is appended as the query of the address, which makes it a different
  // address for the same file.
  expect([buildFileUrl(server.url, 'f'), buildFileUrl(server.url, 'f', 12)]).toEqual([file, `${file}?12`]);
  // A server that isn't known gives an empty string and doesn't throw.
  expect(buildFileUrl('https://unknown.example', 'f')).toBe('');
  // A path gets the server's address in front, and a full address is returned unchanged.
  expect(['/a', 'https://b.example'].map((path) => buildAbsoluteUrl(server.url, path))).toEqual([
    `${server.url}/a`,
    'https://b.example',
  ]);
  // The error is in the direct result, with no promise to await, because a file without a local
  // path is turned down before anything is sent.
  expect(uploadFile(server.url, {}, { channelId: 'c' }).error).toEqual(
    new Error('file does not have local path defined'),
  );
});
