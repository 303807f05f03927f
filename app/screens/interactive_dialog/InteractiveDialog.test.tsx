/*
 * Runs the dialog in a browser, from opening it to the submission that reaches the mocked client.
 * The selector screen is registered too, since select fields open it. Each test opens a dialog
 * from a raw configuration, operates it like a user and then checks what was sent or what is still
 * on the screen.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { Screens } from '@/constants';
import { dismissAllModals, showModal } from '@/navigation/navigation';
import { IntegrationSelector } from '@/screens/integration_selector/IntegrationSelector';
import type { ApiDialogSubmission, ApiDialogSubmissionResponse } from '@/types/integration';
import { InteractiveDialog } from './InteractiveDialog';

const { getServer, show } = openTestPostScreens({
  [Screens.INTERACTIVE_DIALOG]: InteractiveDialog,
  [Screens.INTEGRATION_SELECTOR]: IntegrationSelector,
});
const send = vi.fn<(submission: ApiDialogSubmission) => Promise<ApiDialogSubmissionResponse>>();

beforeEach(async () => {
  // The reset also drops answers that an earlier test queued but didn't use. The empty answer
  // stands for success and closes the dialog.
  send.mockReset().mockResolvedValue({});
  getServer().client.submitInteractiveDialog = send;
  await show();
});

const number = (name: string, more?: object) => ({
  name,
  display_name: name,
  type: 'text',
  subtype: 'number',
  ...more,
});
const field = (name: string) => page.getByRole('textbox', { name });
const sees = (text: string) => expect.element(page.getByText(text)).toBeVisible();
const isClosed = () => expect.element(page.getByTestId('interactive_dialog.screen')).not.toBeInTheDocument();
const submit = () => userEvent.click(button('Submit'));

const place = { channel_id: 'board', team_id: 'harbour', root_id: 'root' };
/**
 * Elements are typed as unknown so that tests can pass malformed ones, such as null. `more` adds
 * settings of the dialog itself, not of a field.
 */
const open = (elements: unknown, more?: object) => {
  const sent: object = { elements, ...more };
  const config = { url: 'bot', trigger_id: '', dialog: { title: 'Gauge', ...sent } };
  return showModal(Screens.INTERACTIVE_DIALOG, 'Gauge', { passProps: { config, place } });
};

test('numbers go out as they were typed, in any digits, and only what is drawn is checked', async () => {
  // Mixes valid fields with odd ones: a null among the options, a help text that is an object, a
  // boolean written as "TRUE" and a type that doesn't exist.
  await open([
    number('level'),
    number('waves', { default: 0 }),
    number('wind', { optional: true, default: '3' }),
    { name: 'sky', display_name: 'Sky', type: 'radio', options: [{ text: 'Clear', value: 'c' }, null] },
    { name: 'urgent', type: 'bool', default: 'TRUE', help_text: { no: 'text' }, options: null },
    { name: 'day', type: 'calendar' },
  ]);
  await field('level').fill('Infinity');
  await submit();
  await sees('Must be a number.');
  await sees('This field is required.');
  await expect.element(field('level')).toHaveFocus();

  await field('level').clear();
  await expect.element(page.getByText('Must be a number.')).not.toBeInTheDocument();
  await sees('This field is required.'); // at another field
  // Typed in Persian digits with their own decimal sign, and expected to be sent as the number
  // -2.5.
  await userEvent.type(field('level'), '-۲٫۵');
  await field('wind').clear();
  await userEvent.click(page.getByRole('radio', { name: 'Clear' }));
  await submit();
  await isClosed();
  // Exactly one submission is expected, so the first attempt with its two errors sent nothing. The
  // default 0 of `waves` counts as filled in, the cleared `wind` is absent, and so is `day`, which
  // isn't drawn.
  expect(send.mock.calls.map(([sent]) => sent.submission)).toEqual([{ level: -2.5, waves: 0, sky: 'c', urgent: true }]);
  expect(send.mock.lastCall?.[0]).toMatchObject(place);
});

test('a default that isn’t among the options isn’t sent, unless only the server knows them', async () => {
  const options = [{ text: 'Small', value: 's' }];
  const choice = (name: string, more?: object) => ({ name, display_name: name, options, default: 'xl', ...more });
  // "xl" isn't offered, so `size` counts as empty and is required, while the optional `cut` is
  // dropped silently. `who` keeps its default because its values come from the server and can't be
  // checked against `options`.
  await open([
    choice('size', { type: 'select' }),
    choice('cut', { type: 'radio', optional: true }),
    choice('fit', { type: 'select', default: 's' }),
    choice('who', { type: 'select', data_source: 'users', default: 'someone' }),
  ]);
  await submit();
  await sees('This field is required.');
  // Opens the selector screen, where one press picks the option and returns to the dialog.
  await userEvent.click(button('size: Select an option'));
  await userEvent.click(button('Small'));
  await submit();
  await isClosed();
  expect(send.mock.lastCall?.[0].submission).toEqual({ size: 's', fit: 's', who: 'someone' });
});

test('whatever goes wrong, the dialog stays, says why and can be sent again', async () => {
  // The answers are used up in this order, one for each round of the loop below. An error for a
  // field that isn't in the dialog is shown with the field's name, and an empty error text gives
  // the general message. The sixth submission gets the default answer and succeeds.
  send
    .mockRejectedValueOnce(new Error('No connection'))
    .mockResolvedValueOnce({ errors: { level: 'Too deep' } })
    .mockResolvedValueOnce({ errors: { tide: 'Unheard of' } })
    .mockResolvedValueOnce({ errors: { level: '' } })
    .mockResolvedValueOnce({ error: 'Closed today' });
  await open([number('level', { default: 4 })]);
  for (const said of ['No connection', 'Too deep', 'Field name: `tide`', 'Unknown error occurred.', 'Closed today']) {
    await submit();
    await sees(said);
  }
  await submit();
  await isClosed();
});

test('the cross tells an integration that asks for it, and a late answer leaves the next dialog open', async () => {
  // Keeps the `resolve` of the first request, so that the test decides when its answer arrives.
  let answerLate: ((answer: ApiDialogSubmissionResponse) => void) | undefined;
  send.mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)));
  await open(null, { notify_on_cancel: true, state: 'ebb' });
  await submit();
  await expect.element(button('Submit')).toBeDisabled();
  await userEvent.click(button('Close'));
  await isClosed();
  // Polled because the notice of the cancellation may go out only after the dialog has left the
  // screen.
  await expect
    .poll(() => send.mock.lastCall?.[0])
    .toMatchObject({ ...place, url: 'bot', state: 'ebb', cancelled: true });

  await open([number('level')]);
  await field('level').fill('1');
  // Answers the first dialog's request while the second is open. Had this closed the second one,
  // the submission that follows couldn't be made.
  answerLate?.({});
  await submit();
  await expect.poll(() => send.mock.lastCall?.[0].submission).toEqual({ level: 1 });
});

test('a dialog that was carried off holds what was entered when it comes again, but no password', async () => {
  const elements = [number('level'), { name: 'code', display_name: 'code', type: 'text', subtype: 'password' }];
  await open(elements);
  await field('level').fill('1');
  // Found by its label, because a password input doesn't have the role `textbox` that `field`
  // looks for. The locator is evaluated anew at each use, so it also serves the reopened dialog.
  const code = page.getByLabelText('code');
  await code.fill('secret');
  // Takes the dialog away without its cross, so this isn't a cancellation and the entries are
  // kept.
  await dismissAllModals();
  expect(JSON.stringify(localStorage)).not.toContain('secret');

  // A different `state` makes it another request, which must not receive the kept entries. The
  // same configuration as at first then brings back the 1, but leaves the password empty.
  await open(elements, { state: 'of another request' });
  await expect.element(field('level')).toHaveValue('');
  await dismissAllModals();
  await open(elements);
  await expect.element(field('level')).toHaveValue('1');
  await expect.element(code).toHaveValue('');
});
