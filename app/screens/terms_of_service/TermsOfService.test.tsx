import { Navigation } from '@platform/navigation/navigation';
import { AlertHost } from '@platform/react_native/AlertHost';
import { DeviceEventEmitter } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer, SERVER } from '@/components/testing/test_server';
import { Events } from '@/constants';
import { apiUser } from '@/database/testing/test_records';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { TermsOfService } from './TermsOfService';

const terms = { id: 'new', create_at: 1, user_id: 'ann', text: `Be kind.${'\nAnd so on.'.repeat(200)}` };
const dismiss = vi.spyOn(Navigation, 'dismissOverlay').mockResolvedValue();
const answers = vi.fn(async () => ({ status: 'OK' }));
const press = (name: string) => page.getByRole('button', { name }).click();
let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  vi.clearAllMocks(); // the terms of the test before have closed with its server
  server = await openTestServer();
  server.client.getTermsOfService = async () => terms;
  server.client.updateMyTermsOfServiceStatus = answers;
  server.client.logout = async () => ({ status: 'OK' });
  await server.operator.handleUsers({ users: [apiUser('me')], prepareRecordsOnly: false });
  await server.setConfig({ EnableCustomTermsOfService: 'true', CustomTermsOfServiceId: 'old', SiteName: 'Harbour' });
});
afterEach(() => server.close());

const open = () =>
  render(
    server.frame(
      <div style={{ display: 'flex', inset: 0, position: 'fixed' }}>
        <TermsOfService componentId="Terms" />
        <AlertHost />
      </div>,
    ),
  );

test('accepted terms close, though the app knows of others, and only once the answer has arrived', async () => {
  const screen = await open();
  await expect.element(screen.getByText('Be kind.')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Decline' })).toBeInViewport({ ratio: 0.99 });
  expect(NavigationStoreSingleton.isToSOpen()).toBe(true);
  answers.mockRejectedValueOnce(new Error('No connection'));
  await press('Accept');
  await expect.element(page.getByRole('alertdialog', { name: 'Harbour' })).toBeVisible();
  expect(dismiss).not.toHaveBeenCalled();
  await press('Try Again');
  await expect.poll(() => dismiss.mock.calls).toEqual([['Terms']]);
  expect(answers.mock.calls).toEqual(Array(2).fill(['new', { accepted: true }]));
  await screen.unmount();
  expect(NavigationStoreSingleton.isToSOpen()).toBe(false);
});

test('whoever declines hears why, and is logged out', async () => {
  const leaves = vi.fn();
  const subscription = DeviceEventEmitter.addListener(Events.SERVER_LOGOUT, leaves);
  server.client.getTermsOfService = vi.fn().mockRejectedValueOnce(new Error('No connection')).mockResolvedValue(terms);
  await open();
  await press('Retry');
  await press('Decline');
  await expect.element(page.getByText('You will now be logged out.')).toBeVisible();
  expect(answers.mock.calls).toEqual([['new', { accepted: false }]]);
  expect(leaves).not.toHaveBeenCalled();
  await press('OK');
  await expect.poll(() => leaves.mock.calls).toEqual([[{ serverUrl: SERVER, removeServer: false }]]);
  expect(dismiss).not.toHaveBeenCalled(); // it closes together with the server's screens
  subscription.remove();
});

test('there is nothing to accept where the server asks for nothing', async () => {
  await open();
  await server.setConfig({ EnableCustomTermsOfService: 'false' });
  await expect.poll(() => dismiss.mock.calls).toEqual([['Terms']]);
});
