/*
 * Tries the app's platform layer in a real browser: the device lock, the sign-in window and the
 * managed configuration. A test page offers a block for each, and a test presses its buttons and
 * reads its answer. The server, the app and the page are started once and shared, so the tests run
 * on the same page in order, and the last one ends with the host stopped.
 */
import type { CDPSession, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';
import { PressedBlock } from './platform/pressing';
import { StrangeServer } from './strange_server';
import { setVisibility } from './system_notifications';

let chat: StrangeServer;
let app: HostedApp;
let page: Page;

beforeAll(async () => {
  chat = await StrangeServer.start('token');
  app = await HostedApp.start([chat.url]);
  page = app.page;
  await page.goto(`${app.origin}/tests/platform.html`);
});
afterAll(async () => {
  await app.close();
  chat.close();
});

test('the lock opens for the owner alone, and what a refused prompt has covered stays so', async () => {
  const lock = new PressedBlock(page, 'Lock');
  const devices = await app.context.newCDPSession(page);
  await devices.send('WebAuthn.enable');
  // No authenticator exists yet, so the device can't count as secured; adding one below changes
  // the answer.
  expect(await lock.ask('Is secured')).toBe('false');

  const authenticatorId = await addAuthenticator(devices);
  expect(await lock.ask('Is secured')).toBe('true');
  // One row for each prompt, in order: whether the authenticator will recognise its owner, and the
  // answer expected. The last row shows that a refusal doesn't spoil the key for the next attempt.
  for (const [isUserVerified, answer] of [
    [true, 'true'], // makes the key
    [true, 'true'], // asks for it
    [false, expect.stringContaining('NotAllowedError')],
    [true, 'true'],
  ] as const) {
    await devices.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified });
    expect(await lock.ask('Authenticate')).toEqual(answer);
  }

  await devices.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified: false });
  await lock.press('Authenticate blurred');
  // Asks which element lies on top at a point of the page. While the cover is up that is the
  // dialog, whatever lies beneath it.
  const isCovered = () => page.evaluate(() => document.elementFromPoint(50, 50)?.tagName === 'DIALOG');
  await expect.poll(isCovered).toBe(true);
  // Pressed twice because a page can hold off the first Escape on a dialog, while the browser may
  // close it at the second.
  for (const key of ['Escape', 'Escape']) await page.keyboard.press(key);
  await expect.poll(lock.answer).toContain('NotAllowedError');
  expect(await isCovered()).toBe(true);
  // A dispatched event goes straight to the button, without regard to what lies over it.
  await page.getByText('Remove blur').dispatchEvent('click'); // the cover keeps a finger from it
  expect(await isCovered()).toBe(false);
});

test('a sign-in ends with what the login page sent, however late, and heeds no other window', async () => {
  const visitor = await app.context.newPage();
  app.line.harm(/^\/auth\/\w+$/, 'page');
  for (const name of ['start', 'callback']) await visitor.goto(`${app.origin}/auth/${name}`); // the browser keeps both
  await expect(visitor.goto(`${app.origin}/auth/start?1`)).rejects.toThrow('HTTP_RESPONSE_CODE'); // it's for the app
  await visitor.close();

  const signIn = new PressedBlock(page, 'Sign-in window');
  const callback = `${app.origin}/auth/callback?VLAUTHTOKEN=`;
  const open = async (loginUrl: string) => {
    // Listens before the press, so that a window which opens at once isn't missed.
    const opening = app.context.waitForEvent('page');
    await signIn.press('Open', loginUrl);
    return opening;
  };

  // The callback can stand in the query unescaped because it contains no "&", which would end the
  // parameter early.
  const redirected = await open(`${chat.url}/redirect?to=${callback}first`);
  await expect.poll(signIn.answer).toBe(JSON.stringify({ type: 'success', url: `${callback}first` }));
  await expect.poll(() => redirected.isClosed()).toBe(true);
  // The token is part of the callback's address, so the host must not have been asked for it: the
  // browser has to answer by itself.
  expect(app.asked.filter((address) => address.startsWith('/auth/callback?'))).toEqual([]);

  // From here on a callback that comes after the sign-in has ended is reported as a link.
  await signIn.ask('Hear links');
  const loginPage = await open(`${chat.url}/api/v4/users/login`);
  await loginPage.waitForURL(`${chat.url}/**`);
  const stranger = await app.context.newPage();
  // A window that the app didn't open brings a token of its own. The answer below must be a
  // dismissal and not a success with "wrong".
  await stranger.goto(`${callback}wrong`);
  // Coming back to the app's window while the login page is still open counts as giving up.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect.poll(signIn.answer).toBe('{"type":"dismiss"}');
  // The sign-in has already been answered, so this token reaches the app by the other way, as a
  // link.
  await loginPage.goto(`${callback}late`);
  await expect.poll(signIn.answer).toBe(`link: ${callback}late`);
});

test('what the host’s owner settles reaches the app, also on a full device, and holds offline', async () => {
  const managed = new PressedBlock(page, 'Managed configuration');
  await managed.ask('Hear changes');
  const comeBackTo = async (vendor: string) => {
    app.managed.vendor = vendor;
    // Hiding and showing the page stands for leaving the app and returning, upon which the new
    // vendor has to be noticed without a reload.
    for (const state of ['hidden', 'visible'] as const) await setVisibility(app, state);
    await expect.poll(managed.answer).toBe(`{"vendor":"${vendor}"}`);
  };
  await page.evaluate(() => {
    const { setItem } = Storage.prototype;
    Storage.prototype.setItem = () => {
      // Puts the real method back before throwing, so exactly one write fails. "Full" must reach
      // the app in spite of it, and "Acme" can be stored again.
      Storage.prototype.setItem = setItem;
      throw new DOMException('No room', 'QuotaExceededError');
    };
  });
  await comeBackTo('Full');
  await comeBackTo('Acme');
  await app.stopHost();
  await page.reload();
  // The host is stopped, so this answer can come only from what was kept on the device.
  expect(await managed.ask('Read')).toBe('{"vendor":"Acme"}');
});

/**
 * Adds a virtual authenticator that is built into the device and can verify its user, like a
 * fingerprint reader. The id returned is needed to decide later whether that check succeeds.
 */
async function addAuthenticator(devices: CDPSession) {
  const options = {
    protocol: 'ctap2',
    transport: 'internal',
    hasResidentKey: true,
    hasUserVerification: true,
  } as const;
  const { authenticatorId } = await devices.send('WebAuthn.addVirtualAuthenticator', { options });
  return authenticatorId;
}
