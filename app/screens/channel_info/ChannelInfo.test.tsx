/*
 * Opens the channel info modal in a real browser page, over a test database and with the client's
 * calls replaced by spies. Records, config and spies that the screen reads while opening are put
 * in place before openInfo, which mounts the app's screens and then the modal. Results are polled,
 * because changes in the store and answers of the client reach the page asynchronously. Later
 * steps change the store or the spy's answer under the open screen, to see that it follows.
 */
import { of } from 'rxjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { Screens } from '@/constants';
import type { MyChannelSettingsModel } from '@/database/models/my_channel_settings';
import { getChannelById } from '@/database/queries/channel';
import { newChannel, newRecord, save } from '@/database/testing/test_database';
import { apiMember } from '@/database/testing/test_records';
import { AppsManagerSingleton } from '@/managers/apps_manager';
import { showModal } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { ChannelNotificationPreferences } from '@/screens/channel_notification_preferences/ChannelNotificationPreferences';
import type { ApiChannelNotifyProps } from '@/types/channel';
import { glyphCharacter } from '@/utils/theme/icon_font';
import { ChannelInfo } from './ChannelInfo';

const { getServer, show } = openTestPostScreens({
  [Screens.CHANNEL_INFO]: ChannelInfo,
  [Screens.CHANNEL_NOTIFICATION_PREFERENCES]: ChannelNotificationPreferences,
});

/**
 * The default c1 isn't created here, so it has to come from the shared setup. A test that passes
 * another id must save that channel first, as is done for c2, or the screen closes for want of a
 * channel.
 */
async function openInfo(channelId = 'c1') {
  await show();
  await showModal(Screens.CHANNEL_INFO, 'Info', { passProps: { channelId, closeButtonId: 'close' } });
}

/** Stores the settings, which the server has too. */
async function storeSettings(notifyProps: ApiChannelNotifyProps) {
  const { client, database } = getServer();
  // The client answers with the same settings as the record below, so a fetch of the membership
  // can't contradict the store.
  vi.spyOn(client, 'getMyChannelMember').mockResolvedValue(apiMember('c1', { notify_props: notifyProps }));
  const settings = newRecord<MyChannelSettingsModel>(database, 'MyChannelSettings', { id: 'c1', notifyProps });
  await save(database, settings);
  // The returned function updates the very record that was stored, so a test can let a change
  // arrive through the store with no press on the screen.
  return (changed: ApiChannelNotifyProps) =>
    save(
      database,
      settings.prepareUpdate((row) => {
        row.notifyProps = changed;
      }),
    );
}

/**
 * The mocked call answers without an error and writes nothing to the store itself. Must be called
 * before the press whose request it is to catch.
 */
const watchSaving = () => vi.spyOn(getServer().client, 'updateChannelNotifyProps').mockResolvedValue({});

/**
 * Labels come in page order, so comparing with toEqual also catches a row that is misplaced,
 * missing or too many.
 */
const rows = () =>
  page
    .getByTestId('optionItem.label')
    .elements()
    .map(({ textContent }) => textContent);

const FOR_ALL = ['Mobile Notifications', 'Pinned Messages', 'Files'];
/**
 * Adds the rows that a direct message lacks: five labels in all, in the order in which the screen
 * draws them.
 */
const FOR_MANY = ['Ignore @channel, @here, @all', ...FOR_ALL, 'Members'];

// The group message expects seven rows, the five of FOR_MANY and two of its own. The open channel
// expects just the five: DestructiveOptions is drawn for it too, but none of its rows may show.
test.each([
  [{ type: 'D', name: 'ann__me' }, [...FOR_ALL, 'Close direct message']],
  [{ type: 'G', name: 'crew' }, [...FOR_MANY, 'Convert to a Private Channel', 'Close group message']],
  [{ type: 'O', name: 'town-square', teamId: 't1' }, FOR_MANY],
] as const)('a member finds in %o the rows %j', async (channel, expected) => {
  const { database, setConfig } = getServer();
  // The row that converts a group message depends on the server's version, so without a recent
  // enough one the second case would lack it.
  await setConfig({ Version: '9.1.0' });
  await save(database, newChannel(database, 'c2', { ...channel, displayName: 'Name' }));
  await openInfo('c2');
  await expect.poll(rows).toEqual(expected);
});

test('counts show once the server has told them, which is asked whenever the screen opens', async () => {
  const { client, operator } = getServer();
  const channelInfos = [{ id: 'c1', purpose: 'Boats' }];
  await operator.handleChannelInfo({ channelInfos, prepareRecordsOnly: false });
  // The executor of a promise runs at once, so this placeholder has been replaced by the real
  // resolver before the test calls it.
  let answer = () => {};
  const stats = new Promise((resolve) => {
    answer = () => resolve({ member_count: 3, guest_count: 0, pinnedpost_count: 0, files_count: 15 });
  });
  // The promise stays pending until answer runs, which holds the screen in the state where the
  // counts are unknown.
  vi.spyOn(client, 'getChannelStats').mockReturnValue(stats as never);
  const shown = () =>
    page
      .getByTestId('optionItem.info')
      .elements()
      .map(({ textContent }) => textContent);
  await openInfo();
  // Only the notification level has a text so far. Afterwards the pinned messages show 0, the
  // files 15 and the members 3: a count of zero is shown, while an unknown one is left out.
  await expect.poll(shown).toEqual(['Mentions']);
  answer();
  await expect.poll(shown).toEqual(['Mentions', '0', '15', '3']);
});

test('the screen closes when its channel leaves the store', async () => {
  await openInfo();
  // Waits until the screen has drawn the channel, so that the test covers a removal under an open
  // screen and not an opening without a channel.
  await expect.element(button('Leave channel')).toBeVisible();
  const { database } = getServer();
  const channel = await getChannelById(database, 'c1');
  if (channel) await save(database, channel.prepareDestroyPermanently());
  await expect.poll(() => NavigationStoreSingleton.hasModalsOpened()).toBe(false);
});

test('an app’s row has the glyph that the app names, calls it for the channel and closes the screen', async () => {
  const binding = {
    app_id: 'weather',
    location: 'now',
    label: 'Weather',
    icon: 'flag-outline',
    submit: { path: '/now' },
  };
  // The bindings are observed as the screen mounts, so the spy has to be there before openInfo.
  vi.spyOn(AppsManagerSingleton, 'observeBindings').mockReturnValue(of([binding]));
  const call = vi.spyOn(getServer().client, 'executeAppCall').mockResolvedValue({ type: 'ok' });
  await openInfo();
  // An icon font draws its glyphs as characters, so the icon can be checked as text.
  await expect.element(button('Weather')).toHaveTextContent(glyphCharacter('flag-outline'));
  await button('Weather').click();
  // lastCall is undefined until the app is called, hence the optional chaining inside the poll.
  // toMatchObject lets the call carry further fields.
  await expect.poll(() => call.mock.lastCall?.[0]).toMatchObject({ path: '/now', context: { channel_id: 'c1' } });
  await expect.poll(() => NavigationStoreSingleton.hasModalsOpened()).toBe(false);
});

test('a switch sends what it shows while the store lags, goes back on a failure, and follows the store', async () => {
  const changeSettings = await storeSettings({ ignore_channel_mentions: 'off' });
  const saving = watchSaving();
  const sent = () => saving.mock.calls.map(([props]) => props.ignore_channel_mentions);
  const ignore = page.getByRole('switch', { name: 'Ignore @channel' });
  // Each press adds ten seconds to the time that the previous press had fixed, for example 12,000,
  // then 22,000, then 32,000 ms. The clock stands still in between.
  async function press() {
    vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 10_000); // so that it is no double tap
    await ignore.click();
  }
  await openInfo();
  await press();
  await expect.poll(sent).toEqual(['on']);
  // The stored value is still 'off', so a switch that went by the store would send 'on' a second
  // time. Sending 'off' proves that it goes by what it shows.
  await press();
  await expect.poll(sent).toEqual(['on', 'off']);

  // The switch shows off at this point, so the failing press tries to turn it on and must end at
  // off again.
  saving.mockRejectedValue(new Error('Not today'));
  await press();
  await expect.element(page.getByText('Not today')).toBeVisible();
  await button('OK').click();
  await expect.element(ignore).not.toBeChecked();

  // No press is involved here: the new value comes from the store alone.
  await changeSettings({ ignore_channel_mentions: 'on' });
  await expect.element(ignore).toBeChecked();
});

test('a level is saved at once, and a failure is told', async () => {
  await storeSettings({ push: 'default', push_threads: 'default' });
  // The error has no message, so the screen must supply its own text, unlike 'Not today' in the
  // test above.
  const saving = watchSaving().mockRejectedValue(new Error());
  await openInfo();
  await page.getByRole('button', { name: 'Mobile Notifications' }).click();
  await expect.element(page.getByRole('radio', { name: 'Mentions only (default)' })).toBeChecked();
  await expect.element(button('Reset to default')).not.toBeInTheDocument();
  await page.getByRole('radio', { name: 'Nothing' }).click();
  await expect.element(page.getByText(/couldn’t save your notification settings/)).toBeVisible();
  // Comparing the whole list proves that there was one request, and that it carried only the
  // changed level, without push_threads.
  expect(saving.mock.calls).toEqual([[{ channel_id: 'c1', user_id: 'me', push: 'none' }]]);
  await button('OK').click();
  await expect.element(page.getByRole('radio', { name: 'Mentions only (default)' })).toBeChecked();

  // Replaces the rejection, so the same choice now succeeds and the button for resetting appears,
  // which was absent at the default level.
  saving.mockResolvedValue({});
  await page.getByRole('radio', { name: 'Nothing' }).click();
  await button('Reset to default').click();
  await expect.element(page.getByRole('radio', { name: 'Mentions only (default)' })).toBeChecked();
});

test('where the browser blocks notifications, those of a channel aren’t promised either', async () => {
  // The permission is a getter, so it is spied on as one, and before the screen opens.
  const permission = vi.spyOn(Notification, 'permission', 'get').mockReturnValue('denied');
  // Runs even if an expectation fails, so the denied permission can't leak into another test.
  onTestFinished(() => permission.mockRestore());
  await openInfo();
  await page.getByRole('button', { name: 'Mobile Notifications' }).click();
  await expect.element(page.getByText('The browser blocks them.')).toBeVisible();
});
