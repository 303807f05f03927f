/*
 * Runs the priority picker in a real browser page against a test server, and checks what the user
 * can see and reach as well as what the callback receives.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { PostPriorityPicker } from './PostPriorityPicker';

const STANDARD = { priority: '' } as const;

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  server = await openTestServer();
  // Both features are switched on, since the persistent switch appears only when acknowledgements
  // are enabled too. The interval of 5 comes back in the text "every 5 minutes".
  const on = { PostAcknowledgements: 'true', AllowPersistentNotifications: 'true' };
  await server.setConfig({ ...on, PersistentNotificationIntervalMinutes: '5' });
});
afterEach(() => server.close());

test('persistent notifications go with "Urgent" alone, and nothing is handed back before "Apply"', async () => {
  const update = vi.fn();
  await render(server.frame(<PostPriorityPicker postPriority={STANDARD} updatePostPriority={update} />));
  const persistent = page.getByRole('switch', { name: 'Send persistent notifications' });
  await page.getByRole('switch', { name: 'Request acknowledgement' }).click();
  await expect.element(persistent).not.toBeInTheDocument();
  await page.getByText('Urgent').click();
  await expect.element(page.getByText(/every 5 minutes/)).toBeInViewport();
  await persistent.click();
  // Leaving "Urgent" has to drop the persistent flag that was just set but keep the requested
  // acknowledgement, as the expected call shows.
  await page.getByText('Important').click();
  expect(update).not.toHaveBeenCalled();
  await page.getByRole('button', { name: 'Apply' }).click();
  expect(update.mock.calls).toEqual([[{ priority: 'important', requested_ack: true }]]);
});

test('on a turned phone one can scroll to the last switch', async () => {
  // Registered before the viewport is turned, so the upright size returns even if the test fails
  // midway.
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(844, 390);
  await render(server.frame(<PostPriorityPicker postPriority={STANDARD} updatePostPriority={() => {}} />));
  await page.getByText('Urgent').click();
  const persistent = page.getByRole('switch', { name: 'Send persistent notifications' });
  // In a window only 390 high, this click succeeds only if the switch can be scrolled clear of the
  // footer.
  await persistent.click();
  await expect.element(persistent).toBeChecked();
});
