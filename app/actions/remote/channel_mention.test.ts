import { Navigation } from '@platform/navigation/navigation';
import { Alert } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { openTestChannels } from '@/actions/testing/test_channels';
import { getCurrentChannelId } from '@/database/queries/system';
import { getIntlShape } from '@/i18n/messages';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { privateChannelJoinPrompt } from '@/navigation/permalink';
import type { ApiChannel } from '@/types/channel';
import { openMentionedChannel } from './channel_mention';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/navigation/navigation');
vi.mock('@/navigation/permalink');
vi.mock('@/utils/device');
vi.mock('@/utils/log');

const { server, getStore, getBob, getBoats, fault, requests } = openTestChannels();
const alert = vi.spyOn(Alert, 'alert').mockImplementation(() => {});
beforeEach(() => alert.mockClear());

const open = (id: string | undefined, name: string) =>
  openMentionedChannel(server.url, getBoats().team_id, {
    channel: { id, name, displayName: 'Vault' },
    intl: getIntlShape(),
  });
const openId = () => getCurrentChannelId(getStore().database);

/** Creates a channel that the device has stored, but not bob's membership in it. */
async function createChannel(type: string) {
  const about = { team_id: getBoats().team_id, name: 'vault', display_name: 'Vault', type };
  const channel = await getBob().ask<ApiChannel>('POST', '/channels', about);
  await getStore().operator.handleChannel({ channels: [channel], prepareRecordsOnly: false });
  return channel.id;
}

test.each([true, false])('a channel that the user isn’t in is joined and opened (its id known: %s)', async (hasId) => {
  const id = await createChannel('O');
  await open(hasId ? id : undefined, 'vault');
  expect(await openId()).toBe(id);
});

test('a private channel is joined only with consent, and then opens without a question', async () => {
  const id = await createChannel('P');
  vi.mocked(privateChannelJoinPrompt).mockResolvedValueOnce({ join: false }).mockResolvedValueOnce({ join: true });
  await open(id, 'vault');
  expect(await openId()).not.toBe(id);
  await open(id, 'vault');
  expect(await openId()).toBe(id);
  await open(id, 'vault');
  expect(privateChannelJoinPrompt).toHaveBeenCalledTimes(2);
  expect(alert).not.toHaveBeenCalled();
});

test('who has gone elsewhere while they were joining stays there', async () => {
  const id = await createChannel('O');
  await fault('POST', '/members', { delay: 300 });
  const opening = open(id, 'vault');
  await expect.poll(requests).toContainEqual(expect.stringMatching(/^POST .*members/));
  await Navigation.setRoot({ name: 'Thread' });
  await opening;
  expect(await openId()).not.toBe(id);
  NavigationStoreSingleton.reset();
});

test('a join that fails is told, and the open channel stays', async () => {
  const before = await openId();
  await open(undefined, 'nothing');
  expect(alert).toHaveBeenCalledOnce();
  expect(await openId()).toBe(before);
});
