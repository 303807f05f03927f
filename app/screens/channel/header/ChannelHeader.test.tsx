/*
 * Drives the channel header in a browser, together with the bottom sheet and the snack bar that
 * its actions open. The tests write channels, users and calls configuration into the test server's
 * state and then check what the header and its sheet offer. Several of them are about failure: a
 * refused copy, a refused leave, or a press whose sheet has already closed.
 */
import { resetManagedConfig } from '@platform/device/managed_config';
import { Clipboard } from '@platform/media/clipboard';
import { InteractionManager } from '@platform/react_native/interaction_manager';
import { DOUBLE_TAP_MS } from '@platform/react_native/taps';
import { BehaviorSubject } from 'rxjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { setConfig } from '@/calls/testing/test_calls';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Screens } from '@/constants';
import { newChannel, newRecord, save } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { useObserved } from '@/hooks/use_observed';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { SnackBar } from '@/screens/snack_bar/SnackBar';
import { ChannelHeader } from './ChannelHeader';

const { getServer, show } = openTestPostScreens({ [Screens.BOTTOM_SHEET]: BottomSheet, [Screens.SNACK_BAR]: SnackBar });

const showHeader = (channelId: string) => show(<ChannelHeader channelId={channelId} componentId="Channel" />);
/**
 * Stands in for the current channel's id, so that a test can change it while the header stays
 * mounted. It is shared by the module and keeps its last value.
 */
const current = new BehaviorSubject('c2');
const CurrentHeader = () => (
  <ChannelHeader channelId={useObserved(() => current, [], { fallback: 'c2' })} componentId="Channel" />
);
/**
 * A custom status is stored as a JSON string within the user's `props`, hence the `stringify`.
 */
const status = (expires_at: string) => JSON.stringify({ text: 'At sea', duration: 'today', expires_at });

// Title and subtitle are matched as one text, so `Name` and `12 members` run together. The cases
// are a channel with its member count, a direct channel with oneself, one with a partner whose
// status lasts until 2999, and one whose status ran out in 2001 and therefore gives way to `View
// info`.
test.each([
  ['O', 'boats', '', /^Name12 members/],
  ['D', 'me__me', '', /^Name \(you\)View info/],
  ['D', 'bob__me', status('2999-01-01'), /^NameAt sea$/],
  ['D', 'bob__me', status('2001-01-01'), /^NameView info/],
])('the header of %s %s with the status %s', async (type, name, customStatus, text) => {
  const { database, operator } = getServer();
  await operator.handleUsers({ users: [{ ...apiUser('bob'), props: { customStatus } }], prepareRecordsOnly: false });
  const channel = newChannel(database, 'c2', { type, name, displayName: 'Name' } as object);
  await save(database, channel, newRecord(database, 'ChannelInfo', { id: 'c2', memberCount: 12 }));
  await showHeader('c2');
  await expect.element(page.getByRole('heading')).toHaveTextContent(text);
});

test('without a channel, the header offers nothing to press but the way back; between two channels it keeps its buttons', async () => {
  const { database } = getServer();
  await save(database, newChannel(database, 'c2', { type: 'O', displayName: 'Name' }));
  await show(<CurrentHeader />);
  const title = page.getByRole('heading', { name: 'Name' });
  await expect.element(title).toBeVisible();
  // Kept as a DOM element, since comparing it by identity later proves that the button wasn't
  // mounted anew.
  const actions = button('Channel actions').element();
  current.next('');
  await expect.element(title).not.toBeInTheDocument();
  // The channel returns right after its title has gone, as in a quick switch, so the buttons have
  // to outlast the gap.
  current.next('c2');
  await expect.element(title).toBeVisible();
  expect(button('Channel actions').element()).toBe(actions);

  current.next('');
  // This time no channel follows. The buttons may take a while to go, hence the poll, until the
  // way back is the only one left.
  await expect.poll(() => page.getByRole('button').all().length).toBe(1);
  expect(page.getByText('View info').query()).toBeNull();
});

test('a link counts as copied only when it is, and a refused leave says so', async () => {
  const { client, database } = getServer();
  // The link is expected to contain this team's name.
  await save(database, newRecord(database, 'Team', { id: 't1', name: 'harbour' }));
  // The first copy is refused and the later ones succeed, which lets one test cover both outcomes.
  const copy = vi.spyOn(Clipboard, 'setString').mockRejectedValueOnce(new Error('refused')).mockResolvedValue();
  await showHeader('c1');
  await button('Channel actions').click();
  await button('Copy Link').click();
  await expect.element(page.getByText('Failed to copy link to clipboard')).toBeVisible();
  // The text for success is in the document even now, so its absence can't be tested. It has to
  // sit within something hidden from assistive technology.
  expect(page.getByText('Copied').element().closest('[aria-hidden=true]')).not.toBeNull();
  await new Promise((resolve) => setTimeout(resolve, DOUBLE_TAP_MS)); // or it is a double tap
  await button('Copy Link').click();
  await expect.element(page.getByRole('status').filter({ hasText: 'Copied' })).toBeVisible();
  expect(copy).toHaveBeenLastCalledWith(`${SERVER}/harbour/channels/boats`);
  // Success closes the sheet. After the refusal it stayed open, which is why the button could be
  // pressed again.
  await expect.element(button('Copy Link')).not.toBeInTheDocument();

  // The server's own message has to reach the user.
  vi.spyOn(client, 'removeFromChannel').mockRejectedValue(new Error('Somebody has to stay'));
  await button('Channel actions').click();
  await button('Leave channel').click();
  await button('Leave').click();
  await expect.element(page.getByText('Somebody has to stay')).toBeVisible();
  await button('OK').click();
  await expect.element(page.getByText('Leave channel')).not.toBeInTheDocument();
});

test('a guest isn’t told that they can rejoin a public channel', async () => {
  const { operator } = getServer();
  const me = apiUser('me', { roles: 'system_guest', update_at: 2 });
  await operator.handleUsers({ users: [me], prepareRecordsOnly: false });
  await showHeader('c1');
  await button('Channel actions').click();
  await button('Leave channel').click();
  await expect.element(page.getByText('You cannot rejoin the channel unless')).toBeVisible();
});

test('the open sheet gains its call, and the room for it, when the calls’ configuration comes', async () => {
  await showHeader('c1');
  await button('Channel actions').click();
  await expect.element(button('Leave channel')).toBeInViewport();
  // Waits for running interactions to finish, so that the position isn't measured while the sheet
  // is still moving.
  await new Promise<void>((resolve) => InteractionManager.runAfterInteractions(resolve));
  // The lower edge of the last action, rounded to hide fractions of a pixel.
  const lowerEnd = () => Math.round(button('Leave channel').element().getBoundingClientRect().bottom);
  const before = lowerEnd();
  setConfig(SERVER, { pluginEnabled: true, DefaultEnabled: true, GroupCallsAllowed: true });
  onTestFinished(() => setConfig(SERVER, { pluginEnabled: false }));
  await expect.element(button('Start Call')).toBeVisible();
  await expect.element(button('Copy Link')).toBeVisible();
  // The added row must make the sheet taller rather than push its last action down.
  await expect.poll(lowerEnd).toBe(before);
});

test.each([false, true])('no link is offered where copying is forbidden; with calls on: %s', async (pluginEnabled) => {
  // Answers every key in storage with the same configuration, which forbids copying. It is in
  // place before the reset, so that what is read afterwards is this one.
  vi.spyOn(Storage.prototype, 'getItem').mockReturnValue('{"copyAndPasteProtection":"true"}');
  resetManagedConfig();
  setConfig(SERVER, { pluginEnabled, DefaultEnabled: true, GroupCallsAllowed: true });
  // Managed and calls configuration outlive a single test, so both are put back, even if the test
  // fails.
  onTestFinished(() => {
    resetManagedConfig();
    setConfig(SERVER, { pluginEnabled: false });
  });
  await showHeader('c1');
  await button('Channel actions').click();
  await expect.element(button('Mute')).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve, 200)); // time for a link that must not come
  await expect.element(button('Copy Link')).not.toBeInTheDocument();
});

test.each(['Favorite', 'Mute'])('a press on "%s" that fails says so, since its sheet has closed', async (name) => {
  await showHeader('c1');
  await button('Channel actions').click();
  // The press closes the sheet, so the failure has to show in an alert of its own.
  await button(name).click();
  await expect.element(page.getByRole('alertdialog')).toBeVisible();
  await button('OK').click();
});
