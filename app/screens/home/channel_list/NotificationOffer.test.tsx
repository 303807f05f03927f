/*
 * Checks when the offer to allow notifications appears and what its answers do. The browser's
 * permission is replaced by spies, so no real prompt opens and the result doesn't depend on the
 * browser's settings. Besides the test server, an app database is created for each test and reset
 * after it, so an answer given in one test doesn't reach the next.
 */
import { alertQueue } from '@platform/react_native/alert';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { DatabaseManagerSingleton as manager } from '@/database/manager/database_manager';
import { engine } from '@/database/testing/test_database';
import { NotificationOffer } from './NotificationOffer';

let server: Awaited<ReturnType<typeof openTestServer>>;
/**
 * `permission` is an accessor without a setter, so its getter is spied on; assigning a value
 * wouldn't change it.
 */
const permission = vi.spyOn(Notification, 'permission', 'get');
const ask = vi.spyOn(Notification, 'requestPermission');

beforeEach(async () => {
  permission.mockReturnValue('default');
  // The reset also clears the calls counted so far. Otherwise the case that expects 0 questions
  // would still see the one from the case before.
  ask.mockReset().mockResolvedValue('default');
  manager.setUp(() => engine);
  await manager.createAppDatabase();
  server = await openTestServer();
  await server.setConfig({ SendPushNotifications: 'true' });
});
afterEach(async () => {
  await server.close();
  await manager.factoryReset();
});

const open = () => render(server.frame(<NotificationOffer />));

// The number is how often `requestPermission` must have been called: once for allowing, not at all
// for dismissing.
test.each([
  ['Allow notifications', 1],
  ['Dismiss', 0],
])('“%s” lets the browser ask %i times, within the press, and the offer stays away', async (name, questions) => {
  const screen = await open();
  const button = screen.getByRole('button', { name });
  await expect.element(button).toBeVisible();
  // The DOM's own `click()` runs the handlers before it returns, so the next line sees only what
  // was asked during the press itself. Browsers may refuse a permission prompt that comes later
  // than the user's gesture, and an awaited click would hide such a delay.
  (button.element() as HTMLElement).click();
  expect(ask).toHaveBeenCalledTimes(questions);
  await expect.element(button).not.toBeInTheDocument();
  // Mounting the offer anew shows that the answer was stored and wasn't just state of the
  // component.
  await screen.unmount();
  const { container } = await open();
  // Waits for the container of the offer first. Without this, the text would be empty simply
  // because nothing had rendered yet.
  await expect.poll(() => container.querySelector('[data-testid=notification_offer]')).not.toBeNull();
  expect(container.textContent).toBe('');
});

test('where only installed apps may show notifications, the line says so', async () => {
  vi.stubGlobal('Notification', undefined); // as in a tab of an iPhone
  // Registered before the first expectation, so the global comes back even if the test fails.
  onTestFinished(() => void vi.unstubAllGlobals());
  const screen = await open();
  const line = screen.getByRole('button', { name: 'This device shows no notifications' });
  await expect.element(line).toBeVisible();
  (line.element() as HTMLElement).click();
  expect(alertQueue.first()?.message).toContain('Add the app to your home screen');
  // The queue is shared by the module's users, so the alert is removed before it can reach another
  // test.
  alertQueue.reset();
  await expect.element(line).not.toBeInTheDocument();
});

test('nothing is offered where the browser has its answer, or the server sends nothing', async () => {
  const screen = await open();
  const offer = screen.getByRole('button', { name: 'Allow notifications' });
  await expect.element(offer).toBeVisible();
  await server.setConfig({ SendPushNotifications: 'false' });
  await expect.element(offer).not.toBeInTheDocument();
  await server.setConfig({ SendPushNotifications: 'true' });
  await expect.element(offer).toBeVisible();
  // Changing the mock notifies nobody. The event in the next line is what makes the component read
  // the permission again.
  permission.mockReturnValue('denied');
  document.dispatchEvent(new Event('visibilitychange')); // back from the browser's settings
  await expect.element(offer).not.toBeInTheDocument();
});
