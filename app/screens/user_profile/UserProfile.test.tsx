import { ConnectionError } from '@platform/http/connection_error';
import { Navigation } from '@platform/navigation/navigation';
import { DeviceEventEmitter } from 'react-native';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { updateLocalUser } from '@/actions/local/user';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { createDirectChannel } from '@/actions/remote/direct_channel';
import { reachServer } from '@/actions/remote/gate';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Events, Screens } from '@/constants';
import { newChannel, newRecord, save } from '@/database/testing/test_database';
import { apiChannel, apiUser } from '@/database/testing/test_records';
import { showModalOverCurrentContext } from '@/navigation/navigation';
import { UserProfile } from './UserProfile';

vi.mock('@/actions/remote/channel_switch', { spy: true });
vi.mock('@/actions/remote/direct_channel', { spy: true });
vi.mock('@/actions/remote/gate', { spy: true });

const { getServer, show } = openTestPostScreens({
  [Screens.USER_PROFILE]: UserProfile,
  [Screens.THREAD]: () => null,
});

const sheet = page.getByTestId('user_profile.screen');

async function open(props: object) {
  await show();
  const given = { userId: 'ann', channelId: 'c1', location: Screens.CHANNEL, ...props };
  await showModalOverCurrentContext(Screens.USER_PROFILE, { passProps: given });
}

function listen(event: string) {
  const heard = vi.fn();
  const subscription = DeviceEventEmitter.addListener(event, heard);
  onTestFinished(() => subscription.remove());
  return heard;
}

async function acknowledge(alert: string) {
  await expect.element(page.getByText(alert)).toBeVisible();
  await button('OK').click();
}

beforeEach(async () => {
  const { database, setConfig } = getServer();
  const permissions = ['manage_public_channel_members', 'manage_channel_roles'];
  await setConfig({ EnableCustomUserStatuses: 'true' });
  await updateLocalUser(SERVER, { roles: 'system_user' });
  const timezone = { useAutomaticTimezone: 'true', automaticTimezone: 'Sea/Nowhere', manualTimezone: '' };
  await updateLocalUser(SERVER, { nickname: 'Annie', props: { customStatus: {} }, timezone }, 'ann');
  await save(
    database,
    newRecord(database, 'Role', { id: 'r1', name: 'system_user', permissions }),
    newChannel(database, 'dm', { type: 'D', name: 'ann__me' }),
  );
});

test.each([
  ['in a channel', {}, /@ann.Send message.MentionNicknameAnnie$/u],
  ['in a direct message', { channelId: 'dm' }, /@annNicknameAnnie$/],
  ['in a list', { location: Screens.USER_PROFILE }, /@ann.Send a messageNicknameAnnie$/u],
  ['behind a webhook', { usernameOverride: 'Tides' }, /Bot@ann$/],
])('what is shown of somebody %s', async (_, props, content) => {
  await open(props);
  await expect.element(sheet).toHaveTextContent(content);
});

test('a mention goes to the composer of the screen that the sheet was opened from', async () => {
  const heard = listen(Events.SEND_TO_POST_DRAFT);
  await open({ location: Screens.THREAD });
  await page.getByText('Mention').click();
  await expect.poll(() => heard.mock.calls).toEqual([[{ location: 'Thread', text: '@ann' }]]);
});

test('a conversation that can’t be opened is told', async () => {
  vi.mocked(createDirectChannel).mockResolvedValueOnce({ error: new ConnectionError('connection', 'socket hang up') });
  await open({});
  await page.getByText('Send message').click();
  await acknowledge("We couldn't open a direct message with ann. Please check your connection and try again.");
});

test.each([
  ['waits for a conversation is led there', () => {}, [[SERVER, 'dm']]],
  ['has gone elsewhere meanwhile stays there', () => Navigation.push({ name: Screens.THREAD }), []],
])('who %s', async (_, goElsewhere, switches) => {
  vi.mocked(reachServer).mockResolvedValueOnce(true);
  vi.mocked(switchToChannelById).mockReset().mockResolvedValue({});
  vi.mocked(createDirectChannel)
    .mockReset()
    .mockImplementation(async () => {
      goElsewhere();
      return { data: apiChannel('dm') };
    });
  await open({});
  await page.getByText('Send message').click();
  await expect.poll(() => vi.mocked(createDirectChannel).mock.calls.length).toBe(1);
  if (!switches.length) await new Promise((resolve) => setTimeout(resolve, 600)); // for one that must not happen
  await expect.poll(() => vi.mocked(switchToChannelById).mock.calls).toEqual(switches);
});

test('a stranger is fetched; where nobody comes the sheet closes', async () => {
  vi.spyOn(getServer().client, 'getProfilesByIds')
    .mockResolvedValueOnce([apiUser('zoe')])
    .mockResolvedValue([]);
  await open({ userId: 'zoe' });
  await expect.element(sheet).toHaveTextContent('@zoe');
  DeviceEventEmitter.emit(Events.CLOSE_BOTTOM_SHEET);
  await expect.element(sheet).not.toBeInTheDocument();

  await showModalOverCurrentContext(Screens.USER_PROFILE, { passProps: { userId: 'nobody', location: '' } });
  await expect.poll(() => vi.mocked(getServer().client.getProfilesByIds).mock.lastCall?.[0]).toEqual(['nobody']);
  await expect.element(sheet).not.toBeInTheDocument();
});

test.each([
  ['accepted', () => Promise.resolve({ status: 'OK' }), [['ann']]],
  ['refused', () => Promise.reject(new Error('Not allowed')), []],
])('the list of members hears of a removal that is %s only if it took place', async (_, answer, events) => {
  const heard = listen(Events.REMOVE_USER_FROM_CHANNEL);
  vi.spyOn(getServer().client, 'removeFromChannel').mockImplementation(answer);
  await open({ manageMode: true });
  await button('Remove from Channel').click();
  await button('Remove').click();
  if (!events.length) await acknowledge('Not allowed');
  await expect.poll(() => heard.mock.calls).toEqual(events);
});

test('a refused change of role is told, and the list of members hears nothing of it', async () => {
  const heard = listen(Events.MANAGE_USER_CHANGE_ROLE);
  vi.spyOn(getServer().client, 'updateChannelMemberSchemeRoles').mockRejectedValue(new Error('Not allowed'));
  await open({ manageMode: true });
  await button('Make Channel Admin').click();
  await acknowledge('Not allowed');
  expect(heard).not.toHaveBeenCalled();
});

test('a guest can be removed, but not made an administrator', async () => {
  const users = [apiUser('ann', { roles: 'system_guest', update_at: 2 })];
  await getServer().operator.handleUsers({ users, prepareRecordsOnly: false });
  await open({ manageMode: true });
  await expect.element(button('Remove from Channel')).toBeVisible();
  await expect.element(button('Make Channel Admin')).not.toBeInTheDocument();
});
