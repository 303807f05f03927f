/*
 * Checks how the app shuts and starts again: behind a device's lock, after an uncaught error and
 * when its page closes, and also that copying can be forbidden. The tests share one app, one chat
 * server and one DevTools session. A test that turns on a restriction in `managed` therefore
 * deletes it at its end, or the next ones would start under it.
 */
import type { CDPSession } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';
import { StrangeServer } from './strange_server';

let chat: StrangeServer;
let app: HostedApp;
let device: CDPSession;

beforeAll(async () => {
  chat = await StrangeServer.start('token');
  app = await HostedApp.start([chat.url], { device: 'dark' });
  device = await app.context.newCDPSession(app.page);
  await device.send('WebAuthn.enable');
});
afterAll(async () => {
  await app.close();
  chat.close();
});

/**
 * Gives the page a virtual authenticator that verifies its user at once, and returns a function
 * that switches this on or off.
 */
async function addLock() {
  const options = {
    protocol: 'ctap2',
    transport: 'internal',
    hasUserVerification: true,
    isUserVerified: true,
  } as const;
  const { authenticatorId } = await device.send('WebAuthn.addVirtualAuthenticator', { options });
  return (isUserVerified: boolean) => device.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified });
}

test('a company’s lock lets only the owner of a secured device into the app', async () => {
  const { page, managed } = app;
  const firstField = page.getByRole('textbox').first();
  Object.assign(managed, { inAppPinCode: 'true', vendor: 'Acme' });
  await page.goto(app.origin);
  // No authenticator has been added yet, so the device counts as unsecured.
  await page.getByRole('alertdialog', { name: 'Blocked by Acme' }).getByText('Go to settings').tap();
  const setOwner = await addLock();
  await page.getByRole('button', { name: 'OK' }).tap();
  await firstField.tap();

  // The authenticator stays but refuses its user, so the app is closed rather than blocked.
  await setOwner(false);
  await page.reload();
  await page.getByText('The app is closed.').waitFor();
  await setOwner(true);
  await page.getByRole('button', { name: 'Open again' }).tap();
  await firstField.tap();
  delete managed.inAppPinCode;
});

test('where the company forbids copying, no field gives away its text', async () => {
  const { page, managed } = app;
  managed.copyAndPasteProtection = 'true';
  await page.goto(app.origin);
  const field = page.getByRole('textbox').first();
  // `dispatchEvent` gives false once a listener has called `preventDefault`, which works only on a
  // cancelable event.
  const copy = () => field.evaluate((it) => it.dispatchEvent(new Event('copy', { bubbles: true, cancelable: true })));
  await expect.poll(copy).toBe(false);
  delete managed.copyAndPasteProtection;
});

test('after a crash the app begins anew', async () => {
  const { page } = app;
  await page.goto(app.origin);
  await page.getByRole('textbox').first().waitFor();
  await page.evaluate(() => {
    // This title lives only in the present document. Its absence later proves that the page was
    // loaded anew.
    document.title = 'crashed';
    // From a timer the error is an uncaught one of the page. Thrown directly, it would only make
    // `evaluate` fail.
    setTimeout(() => {
      throw new Error('on purpose');
    });
  });
  const alert = page.getByRole('alertdialog', { name: 'Unexpected error occurred' });
  expect(await alert.textContent()).toContain('on purpose');
  // The wait for `load` has to begin before the tap, or the event could pass unheard.
  await Promise.all([page.waitForEvent('load'), alert.getByRole('button', { name: 'Relaunch' }).tap()]);
  await page.getByRole('textbox').first().tap();
  expect(await page.title()).not.toBe('crashed');

  await app.openParts();
  const log = await page.evaluate(async () => {
    const [newer = ''] = await parts.logFiles.getLogPaths();
    return (await parts.files.read(newer)).text();
  });
  expect(log).toContain('on purpose');
});

test('what the app has measured is sent though its page closes', async () => {
  await app.openParts();
  await app.page.evaluate(async (url) => {
    const client = new parts.Client((await parts.getOrCreateAPIClient(url)).client);
    await client.login('bob', 'secret'); // reads the cookies, for which there is no time at the end
    const report = { version: '0.1.0', labels: { platform: 'android', agent: 'rnapp' }, start: 1, end: 2 };
    addEventListener('pagehide', () => void client.sendPerformanceReport({ ...report, counters: [], histograms: [] }));
  }, chat.url);
  await app.page.goto('about:blank');
  // The page is gone, so only the server's log can tell whether the report came.
  await expect.poll(() => chat.log.at(-1)?.url).toBe('/api/v4/client_perf');
});
