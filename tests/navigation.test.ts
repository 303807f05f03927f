/*
 * Tests how the app's screens and alerts keep in step with the browser's history, on a test page
 * with buttons for each action. The tests share one app and load that page anew.
 * `history.state.step` tells how far above the root the app stands, and the tests wait for it
 * where a step has to be in place before they go on.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';

let app: HostedApp;

beforeAll(async () => {
  app = await HostedApp.start([], { device: 'mouse' });
});
afterAll(() => app.close());

test('back closes a screen, answers an alert that outlived it, and leaves from the root, however often it was reloaded', async () => {
  const { page } = app;
  const before = page.url();
  await page.goto(`${app.origin}/tests/platform.html`);
  const press = (name: string) => page.getByRole('button', { name, exact: true }).tap();
  // Reloads twice with an alert open, so that entries left in the history would show at the end.
  for (let time = 0; time < 2; time++) {
    await press('Set root');
    await press('Two');
    await page.getByRole('alertdialog', { name: 'First' }).waitFor();
    await page.reload();
  }
  await press('Set root');
  await press('Push');
  await page.getByText('This is screen 2').waitFor();
  await page.goBack();
  await page.getByText('This is screen 2').waitFor({ state: 'detached' });
  expect(await page.getByText('This is screen 1').isVisible()).toBe(true);

  await press('Two');
  await page.getByRole('alertdialog', { name: 'First' }).waitFor();
  await page.goBack();
  await page.getByRole('alertdialog', { name: 'Second' }).waitFor();
  // Going back used up a history step. The second alert needs one again before it is answered.
  await page.waitForFunction(() => history.state?.step === 1);
  await press('Left');
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });

  // A single step back has to leave the app, despite the earlier reloads.
  await page.goBack();
  await page.waitForURL(before);
});

test('a screen that closes while a share arrives doesn’t call the share off', async () => {
  const { page, button } = await openTwoScreens();
  // The timeout lets the click come after the leaving has begun, while the share is on its way.
  await button('Pop').evaluate((pop: HTMLElement) =>
    addEventListener('beforeunload', () => setTimeout(() => pop.click())),
  );
  await app.share('Ahoy');
  expect(page.url()).toBe(`${app.origin}/share`);
});

test('a screen that closes because the page is left doesn’t keep it from being left', async () => {
  const { page, button } = await openTwoScreens();
  // Closes the screen at the last moment, when the page is already being left.
  await button('Pop').evaluate((pop: HTMLElement) => addEventListener('pagehide', () => pop.click()));
  await page.reload();
  await button('Push').waitFor();
});

/** A root screen, and another one on top of it. */
async function openTwoScreens() {
  const { page } = app;
  await page.goto(`${app.origin}/tests/platform.html`);
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await button('Set root').tap();
  await button('Push').tap();
  await page.waitForFunction(() => history.state?.step === 1);
  return { page, button };
}
