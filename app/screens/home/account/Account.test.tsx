/*
 * Drives the rendered account tab as a user would, with clicks, typed text and keys, against a
 * test server whose client methods are replaced by spies. The screens that the tab opens are the
 * real ones, so a test follows a status from the row through the form to the call that is sent.
 * Changes made elsewhere are played by writing to the local user, after which the tab has to
 * follow by itself. Tests that change the window's size or the clock register the way back before
 * they do so.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { updateLocalUser, updateRecentCustomStatuses } from '@/actions/local/user';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Screens } from '@/constants';
import { PRESS_PAUSE_MS } from '@/hooks/double_tap';
import { dismissAllModals } from '@/navigation/navigation';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { CustomStatus } from '@/screens/custom_status/CustomStatus';
import { ClearAfterModal } from '@/screens/custom_status/clear_after/ClearAfterModal';
import { AccountScreen } from './Account';

/**
 * A screen that is opened by name has to be listed here: the sheet for the presence, the form for
 * the custom status, and the choice of its duration.
 */
const { getServer, show } = openTestPostScreens({
  [Screens.BOTTOM_SHEET]: BottomSheet,
  [Screens.CUSTOM_STATUS]: CustomStatus,
  [Screens.CUSTOM_STATUS_CLEAR_AFTER]: ClearAfterModal,
});

/**
 * A locator is looked up again on each use, so one constant serves all tests and survives a row
 * that is drawn anew.
 */
const statusRow = page.getByTestId('account.custom_status.option');
const failure = page.getByText('Failed to update status. Try again');

/** Until the next press doesn't count as a double tap. */
const pause = () => new Promise((resolve) => setTimeout(resolve, PRESS_PAUSE_MS));

// `AccountOptions` leaves the custom status row out unless the feature is enabled, and then no
// test could press it.
beforeEach(() => getServer().setConfig({ EnableCustomUserStatuses: 'true', Version: '10.0.0' }));

test('who is out of office is asked before another presence is sent', async () => {
  // The mock answers with what it was sent, as a server that accepts the change would.
  const updateStatus = vi.spyOn(getServer().client, 'updateStatus').mockImplementation(async (status) => status);
  await updateLocalUser(SERVER, { status: 'ooo' });
  await show(<AccountScreen />);
  await button('Out Of Office').click();
  await button('Away').click();
  await expect.element(page.getByText('Disable "Out Of Office"?')).toBeVisible();
  // For any other current presence the choice is sent at once. Here nothing may go out until the
  // question is answered with OK.
  expect(updateStatus).not.toHaveBeenCalled();
  await button('OK').click();
  await expect.element(page.getByTestId('account.user_presence.option')).toHaveTextContent('Away');
  // `toMatchObject` also compares the length of the list of calls, so this proves that there was
  // exactly one.
  expect(updateStatus.mock.calls).toMatchObject([[{ user_id: 'me', status: 'away', manual: true }]]);
});

test('a status is sent with its duration, and shows with its end', async () => {
  const update = vi.spyOn(getServer().client, 'updateCustomStatus').mockResolvedValue({ status: 'OK' });
  await show(<AccountScreen />);
  await statusRow.click();
  // The spaces around the word are not sent: the last line expects `lunch`.
  await userEvent.fill(page.getByRole('textbox'), ' lunch ');
  await page.getByText('Clear After').click();
  await page.getByRole('radio', { name: '30 minutes' }).click();
  await page.getByTestId('custom_status_clear_after.done.button').click();
  await page.getByTestId('custom_status.done.button').click();
  // The clock is real in this test, so the end differs from run to run and only its shape is
  // matched, such as `lunch(Until 3:42`.
  await expect.element(statusRow).toHaveTextContent(/lunch\(Until .*\d:\d\d/);
  // No emoji was picked, yet one is sent: `speech_balloon` stands in.
  expect(update.mock.calls).toMatchObject([[{ emoji: 'speech_balloon', text: 'lunch', duration: 'thirty_minutes' }]]);
});

test('after midnight, tomorrow’s end of a status is today’s', async () => {
  onTestFinished(() => void vi.useRealTimers());
  // Months count from 0, so this is one minute before midnight on 1 January. The faked clock also
  // advances by itself, without which code that waits on `setTimeout` would hang.
  vi.useFakeTimers({ now: new Date(2026, 0, 1, 23, 59), shouldAdvanceTime: true, toFake: ['Date', 'setTimeout'] });
  // Nine o'clock local time, whatever the time zone of the machine, as the constructor takes local
  // parts.
  const expires_at = new Date(2026, 0, 2, 9).toISOString();
  const status = { emoji: 'palm_tree', text: 'At sea', duration: 'date_and_time', expires_at };
  await updateLocalUser(SERVER, { props: { customStatus: JSON.stringify(status) } });
  await show(<AccountScreen />);
  await expect.element(statusRow).toHaveTextContent('(Until Tomorrow at 9:00 AM)');
  // From 23:59:00, 61 seconds lead to 00:00:01 of the next day. No new data arrives, so the row
  // has to notice the change of day on its own.
  await vi.advanceTimersByTimeAsync(61_000);
  await expect.element(statusRow).toHaveTextContent('(Until 9:00 AM)');
});

test('on a tablet one can leave the choice of a duration without choosing, and then the status by Escape', async () => {
  // Registered before the window is resized, so the phone's size comes back even if the test fails
  // halfway.
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(1024, 768);
  await show(<AccountScreen />);
  await expect.element(statusRow).toBeVisible();
  // The row must hold the focus when the pane opens, because `Pane` remembers the focused place
  // and returns there at the end.
  statusRow.element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('heading', { name: 'Set a custom status' })).toHaveFocus();
  await userEvent.fill(page.getByRole('textbox'), 'lunch');
  await page.getByText('Clear After').click();
  await page.getByRole('radio', { name: '30 minutes' }).click();
  await button('Close').click();
  // Closing drops the 30 minutes that had been picked, and the form still shows the duration it
  // had before.
  await expect.element(page.getByTestId('custom_status.clear_after.action')).toHaveTextContent('Today');
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByTestId('custom_status.screen')).not.toBeInTheDocument();
  await expect.element(statusRow).toHaveFocus();
});

test('a tablet’s window that becomes narrow leaves the open form in view, as it was', async () => {
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(1024, 768);
  await show(<AccountScreen />);
  await statusRow.click();
  await userEvent.fill(page.getByRole('textbox'), 'Down at the quay');
  // At this width the pane goes away and its screen opens as a modal. The next line searches
  // inside the dialog, so that a field left over in the pane could not satisfy it.
  await page.viewport(500, 768);
  await expect.element(page.getByRole('dialog').getByRole('textbox')).toHaveValue('Down at the quay');
});

test('a status that could not be saved is there when one tries again, and gone once that is given up', async () => {
  // Rejects on each call, so the failure does not depend on how often the form sends.
  const update = vi.spyOn(getServer().client, 'updateCustomStatus').mockRejectedValue(new Error('offline'));
  await show(<AccountScreen />);
  await statusRow.click();
  await userEvent.fill(page.getByRole('textbox'), 'Down at the quay');
  await button('Done').click();
  await expect.element(failure).toBeVisible();
  expect(update).toHaveBeenCalledOnce();

  // The row ignores a second press that follows too soon, hence the pause before each one.
  const tryAgain = async () => {
    await pause();
    await statusRow.click();
  };
  await tryAgain();
  await expect.element(page.getByRole('textbox')).toHaveValue('Down at the quay');
  // Close gives the text up, in contrast to the failed attempt, after which it was kept. The next
  // opening therefore starts empty.
  await button('Close').click();
  await tryAgain();
  await expect.element(page.getByRole('textbox')).toHaveValue('');
});

test('a status outlives being carried off, and a recent one stays until the server has removed it', async () => {
  // Only the first removal fails. The answer for the second is set further down.
  const remove = vi.spyOn(getServer().client, 'removeRecentCustomStatus').mockRejectedValueOnce(new Error('No right'));
  const recent = { emoji: 'tea', text: 'Tea', duration: '', expires_at: '2030-01-01T00:00:00Z' };
  await updateRecentCustomStatuses(SERVER, recent);
  await show(<AccountScreen />);
  await statusRow.click();
  await userEvent.fill(page.getByRole('textbox'), 'Down at the quay');
  // Takes the form away without Done or Close, so the user has not given up the text and finds it
  // again.
  await dismissAllModals();
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument();
  await pause();
  await statusRow.click();
  await expect.element(page.getByRole('textbox')).toHaveValue('Down at the quay');

  await button('Remove: Tea').click();
  await expect.element(page.getByText('No right')).toBeVisible();
  await button('OK').click();
  remove.mockResolvedValue({ status: 'OK' });
  await pause();
  // This press also proves that the refused removal left the entry in the list.
  await button('Remove: Tea').click();
  await expect.element(button('Remove: Tea')).not.toBeInTheDocument();
});

// The first column only fills the `%s` in the title, which is why the test ignores that argument.
test.each([
  ['nothing', ''],
  ['a letter that is taken back', 'x'],
])('after %s was typed, a status that was set elsewhere shows in the form, and “Done” leaves it', async (_, typed) => {
  const unset = vi.spyOn(getServer().client, 'unsetCustomStatus');
  await show(<AccountScreen />);
  await statusRow.click();
  await expect.element(page.getByRole('textbox')).toHaveValue('');
  if (typed) await userEvent.fill(page.getByRole('textbox'), typed);
  const props = { customStatus: JSON.stringify({ emoji: 'palm_tree', text: 'On the island', duration: '' }) };
  await updateLocalUser(SERVER, { props });
  // With the letter gone the field is as it was at the start, so the form has nothing of the
  // user's to protect and takes over the new status.
  if (typed) await userEvent.clear(page.getByRole('textbox'));
  await expect.element(page.getByRole('textbox')).toHaveValue('On the island');
  await button('Done').click();
  await expect.element(page.getByTestId('custom_status.screen')).not.toBeInTheDocument();
  // Done on an untouched form must not remove the status that came from elsewhere.
  expect(unset).not.toHaveBeenCalled();
});

test('a status without an emoji can be cleared, and a refusal shows and leaves it', async () => {
  const unset = vi.spyOn(getServer().client, 'unsetCustomStatus').mockRejectedValue(new Error('offline'));
  await updateLocalUser(SERVER, { props: { customStatus: JSON.stringify({ text: 'Ashore' }) } });
  await show(<AccountScreen />);
  await statusRow.click();
  await page.getByTestId('custom_status.status.input.clear.button').click();
  await button('Done').click();
  await expect.element(failure).toBeVisible();
  await expect.element(statusRow).toHaveTextContent('Ashore');
  // Another text changes what the row shows, and with that the old failure no longer applies.
  await updateLocalUser(SERVER, { props: { customStatus: JSON.stringify({ text: 'Set elsewhere' }) } });
  await expect.element(failure).not.toBeInTheDocument();

  unset.mockResolvedValue({ status: 'OK' });
  await page.getByTestId('account.custom_status.clear.button').click();
  // The `$` demands that the prompt is the last text in the row, so neither an end time nor a
  // failure may follow it.
  await expect.element(statusRow).toHaveTextContent(/Set a custom status$/);
});
