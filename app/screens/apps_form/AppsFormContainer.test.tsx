/*
 * Runs app forms on screen in a browser and fakes only what the app answers, by replacing
 * executeAppCall of the server's client. Each test prepares answers, opens a form with showAppForm
 * and works through the visible buttons and texts. It then checks the page, the calls that the app
 * got, or both. The selector screen is registered too, since choices are made there.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Screens } from '@/constants';
import { dismissAllModals, showAppForm } from '@/navigation/navigation';
import { IntegrationSelector } from '@/screens/integration_selector/IntegrationSelector';
import type { AppCallRequest, AppCallResponse, AppField, AppForm } from '@/types/app';
import { AppsFormContainer } from './AppsFormContainer';

const { getServer, show } = openTestPostScreens({
  [Screens.APPS_FORM]: AppsFormContainer,
  [Screens.INTEGRATION_SELECTOR]: IntegrationSelector,
});
const callApp = vi.fn<(call: AppCallRequest) => Promise<AppCallResponse>>();
const onSuccess = vi.fn();
const context = { channel_id: 'c1', post_id: 'p1' };

// mockReset also drops answers that a test queued but never used, so that none of them reaches the
// next test.
beforeEach(async () => {
  callApp.mockReset();
  getServer().client.executeAppCall = callApp;
  await show();
});

/**
 * The value of an option is its label in lower case, so choosing "North" sends 'north'. `more` is
 * spread last and can therefore replace the type, as the dynamic select below does.
 */
const select = (name: string, labels: string[], more?: AppField): AppField => ({
  name,
  label: name,
  type: 'static_select',
  options: labels.map((label) => ({ label, value: label.toLowerCase() })),
  ...more,
});

test('a select shows what is sent, also when a refresh has emptied it; the next step ends with a message', async () => {
  const form: AppForm = {
    source: { path: '/form' },
    submit: { path: '/book' },
    submit_buttons: 'action',
    fields: [select('pier', ['North'], { refresh: true }), select('action', ['Book', 'Review'])],
  };
  // The answers are used in the order of the calls: the refresh that choosing a pier causes, the
  // submission with Review, and the submission of the second form.
  callApp
    .mockResolvedValueOnce({ type: 'form', form: { ...form, header: 'That one is full' } })
    .mockResolvedValueOnce({ type: 'form', form: { submit: { path: '/confirm' } } })
    .mockResolvedValueOnce({ text: 'Booked' });
  await showAppForm(SERVER, form, { context, onSuccess });
  await userEvent.click(button('pier: Select an option'));
  await userEvent.click(button('North'));
  await expect.element(page.getByText('That one is full')).toBeVisible();
  await expect.element(button('pier: Select an option')).toBeVisible();
  // The options of `action` are drawn as buttons in the form, so the top bar has no submit button
  // until the second form, which has none of its own.
  await expect.element(button('Submit')).not.toBeInTheDocument();

  await userEvent.click(button('Review'));
  await userEvent.click(button('Submit'));
  await expect.element(page.getByTestId('app_form.screen')).not.toBeInTheDocument();
  const sent = callApp.mock.calls.map(([call]) => call.values);
  // The refresh goes out with the chosen pier. Its answer gives the pier no value, and nothing was
  // entered after the request, so the submission holds only the pressed button. The second form
  // has no fields and sends an empty object.
  expect(sent).toEqual([{ pier: { label: 'North', value: 'north' } }, { action: 'review' }, {}]);
  expect(callApp.mock.lastCall?.[0].context).toEqual(context);
  expect(onSuccess).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ text: 'Booked' }), 'Booked');
});

test('the list of choices says why a lookup has failed, until a search succeeds', async () => {
  // Only the first lookup fails. The second answer serves all later ones, so the test doesn't
  // depend on how many lookups the search makes.
  callApp
    .mockResolvedValueOnce({ type: 'error', text: 'Name a pier.' })
    .mockResolvedValue({ data: { items: [{ label: 'N1', value: 'n1' }] } });
  const berth = select('berth', [], { type: 'dynamic_select', lookup: { path: '/free' } });
  await showAppForm(SERVER, { submit: { path: '/book' }, fields: [berth] }, { context, onSuccess });
  await userEvent.click(button('berth: Select an option'));
  const failure = page.getByTestId('integration_selector.failure');
  await expect.element(failure).toHaveTextContent('Name a pier.');
  await page.getByPlaceholder('Search').fill('n');
  await expect.element(button('N1')).toBeVisible();
  await expect.element(failure).not.toBeInTheDocument();
});

test('a form that was carried off is filled in again, and fetches what depends on that', async () => {
  const form: AppForm = {
    source: { path: '/form' },
    submit: {},
    fields: [select('pier', ['North'], { refresh: true })],
  };
  // The header counts the calls so far, so "Fetched 2" can appear only after the form that was
  // opened again has sent a request of its own.
  callApp.mockImplementation(async () => ({
    type: 'form',
    form: { ...form, header: `Fetched ${callApp.mock.calls.length}` },
  }));
  await showAppForm(SERVER, form, { context, onSuccess });
  await userEvent.click(button('pier: Select an option'));
  await userEvent.click(button('North'));
  await expect.element(page.getByText('Fetched 1')).toBeVisible();
  // The refresh has emptied the select, but `entered` in the state still holds the choice. The
  // second form has the same context and submit path and so the same name, under which its state
  // finds the choice and passes it to `change`, which requests the refresh.
  await dismissAllModals();
  await showAppForm(SERVER, form, { context, onSuccess });
  await expect.element(page.getByText('Fetched 2')).toBeVisible();
  expect(callApp.mock.lastCall?.[0].values).toEqual({ pier: { label: 'North', value: 'north' } });
});
