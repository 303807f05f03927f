/*
 * Tests that a lock or unanswered terms of service keep the app covered and out of reach, and that
 * links and notifications wait until the user has unlocked or accepted. Each test gets a new app
 * signed in to `chat` as bob, while the two chat servers are shared by the whole file.
 * `playSystem` stands in for the device: the test decides when a link comes and how the unlock
 * prompt is answered. `opened` counts the channels reported as viewed, which tells whether
 * something was followed behind the cover.
 */
import { TestServer } from '@server/testing/test_server';
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';
import { pressBanner, setVisibility, shownNotifications, switchOnLock, tapNotification } from './system_notifications';

const chat = new TestServer();
const other = new TestServer();
let app: HostedApp;
let page: Page;

/** What the test puts into the page in place of the system. */
interface System {
  sendLink(launch: { targetURL: string }): void;
  /**
   * There only while a prompt is open, so its presence tells that the app is asking.
   */
  answerPrompt?(isOwner: boolean): void;
}
declare const system: System;

beforeEach(async () => {
  app = await HostedApp.start([chat.url, other.url], { device: 'forcedColors' });
  page = app.page;
  await chat.control('push', { proxy: `${app.origin}/push` });
  const devices = await app.context.newCDPSession(page);
  await devices.send('WebAuthn.enable');
  // A device that verifies its user at once. The waiting and the refusing are played by
  // `playSystem`, which passes the call on to it after a yes.
  await devices.send('WebAuthn.addVirtualAuthenticator', {
    options: { protocol: 'ctap2', transport: 'internal', hasUserVerification: true, isUserVerified: true },
  });
  await page.addInitScript(playSystem);
  await page.goto(app.origin);
  await page.getByRole('textbox', { name: 'Enter Server URL' }).fill(chat.url);
  await press('Connect');
  await logIn();
  await page.getByText('Town Square').first().waitFor();
});
afterEach(() => app.close());

/** Links come when the test sends them, and the device's prompt stays open until it is answered. */
function playSystem() {
  // Until the app sets its consumer, a link that is sent goes nowhere.
  const played: System = { sendLink: () => {} };
  const setConsumer = (consumer: System['sendLink']) => Object.assign(played, { sendLink: consumer });
  Object.defineProperties(window, { system: { value: played }, launchQueue: { value: { setConsumer } } });
  for (const method of ['create', 'get'] as const) {
    // Kept before the method is replaced, and bound because the browser's own method needs
    // `navigator.credentials` as its `this`.
    const ask = navigator.credentials[method].bind(navigator.credentials);
    navigator.credentials[method] = async (options?: object) => {
      const isOwner = await new Promise((resolve) => Object.assign(played, { answerPrompt: resolve }));
      // Cleared so that the next `answerPrompt` of the test waits for a new prompt instead of
      // answering this one again.
      played.answerPrompt = undefined;
      return isOwner ? ask(options) : null;
    };
  }
}

const press = (name: string) => page.getByRole('button', { name, exact: true }).tap();
const linkTo = (channel: string) => `${app.origin}/link?to=${chat.url}/harbour/channels/${channel}`;
const sendLink = (channel: string) => page.evaluate((targetURL) => system.sendLink({ targetURL }), linkTo(channel));
/** Whether a single colour covers the place where the home screen has its tabs. */
const isCovered = async () => (await halfOfLowerPart(0)).equals(await halfOfLowerPart(195));
/**
 * The clips lie side by side, from 0 to 195 and from 195 to 390. Different tabs on the left and
 * right give different bytes, while a plain cover gives equal ones.
 */
const halfOfLowerPart = (x: number) => page.screenshot({ clip: { x, y: 600, width: 195, height: 244 } });

async function logIn(beforeSending?: () => Promise<unknown>) {
  await page.getByRole('textbox', { name: 'Email or Username' }).fill('bob');
  await page.getByRole('textbox', { name: 'Password' }).fill('secret');
  // Comes between filling in and sending, so a fault set here spares the steps before the login.
  await beforeSending?.();
  await press('Log In');
}

async function answerPrompt(isOwner: boolean) {
  await page.waitForFunction(() => system.answerPrompt);
  await page.evaluate((answer) => system.answerPrompt?.(answer), isOwner);
}

/**
 * How many channels the app has opened since the last call. That the one it has `left` was read may be told late, and
 * doesn't count.
 */
async function opened(left?: string) {
  // Reading the requests also starts a new count, which is why some callers ignore the result.
  const requests: { path: string; body?: { channel_id?: string } }[] = await (await chat.control('requests')).json();
  const ids = requests.flatMap(({ path, body }) => (path.endsWith('/members/me/view') && body?.channel_id) || []);
  return ids.filter((id) => id !== left).length;
}

const terms = () => page.getByRole('heading', { name: 'Terms of Service' });

async function switchOnTerms(server = chat) {
  await server.control('config', { EnableCustomTermsOfService: 'true' });
  await terms().waitFor();
}

async function expectNoSteering(left?: string) {
  await page.keyboard.press('Control+k');
  await page.evaluate(() => history.back());
  // An absence can't be polled for: a check for 0 would pass at once, before a late reaction
  // shows.
  await page.waitForTimeout(1500); // time for what mustn't happen
  expect(await page.getByText('Find Channels', { exact: true }).count()).toBe(0);
  expect(await page.getByText('Press back again to exit').count()).toBe(0);
  expect(await opened(left)).toBe(0);
}

test('a locked server is covered and can’t be steered; what came meanwhile follows the unlock', async () => {
  await switchOnLock(app, chat);
  // Drops what the login has opened, so that the checks below count from here.
  await opened();
  await page.goto(linkTo('boats'));
  // The text is in the page behind the cover. Playwright finds it visible, as it doesn't ask
  // whether something lies over it.
  await page.getByText('Town Square').first().waitFor();
  expect(await isCovered()).toBe(true);
  await expectNoSteering();
  await answerPrompt(true);
  await expect.poll(() => opened()).toBeGreaterThan(0);
  expect(await page.getByTestId('lock_cover').count()).toBe(0);

  // A link may come before the app knows that it is back.
  await page.getByRole('textbox', { name: 'Write to Boats' }).waitFor();
  await page.goBack();
  await page.getByRole('textbox', { name: 'Write to Boats' }).waitFor({ state: 'detached' });
  // The channel just left may still be reported as read, so the counts below leave its id out.
  const { id: left } = await (await chat.signIn('ann')).channel('boats');
  await setVisibility(app, 'hidden');
  // Six minutes pass for the page without a wait. After that time in the background the cover is
  // back.
  await page.clock.setSystemTime(Date.now() + 6 * 60_000);
  await opened();
  // Sent while the page is hidden, so the link is there before the app turns visible and covers
  // itself.
  await sendLink('repairs');
  await page.waitForTimeout(500);
  await setVisibility(app, 'visible');
  expect(await isCovered()).toBe(true);
  await answerPrompt(false);
  await page.getByRole('alertdialog').waitFor();
  await expectNoSteering(left);
  expect(await isCovered()).toBe(true);
  // Two buttons: "Logout" in the first dialog, then "Log out" to confirm. `press` matches names
  // exactly, which keeps them apart.
  await press('Logout');
  await press('Log out');
  await page.getByRole('textbox', { name: 'Enter Server URL' }).waitFor();
  await page.getByTestId('lock_cover').waitFor({ state: 'detached' });
  // The link sent during the lock is dropped with the session and not followed after the logout.
  expect(await opened(left)).toBe(0);
});

test('the system shows nothing of a message from a server with a lock, be it older, and takes no answer to it', async () => {
  const covered = [{ title: 'New Messages', body: '', canReply: false }];
  const ann = await chat.signIn('ann');
  const { id } = await ann.channel('boats');
  const write = () => ann.post(id, '@bob the code is 1234');
  // Hidden first, so that the message goes to the system and isn't handled by the app in front.
  await setVisibility(app, 'hidden');
  await write();
  await expect
    .poll(() => shownNotifications(app))
    .toMatchObject([{ body: '@ann: @bob the code is 1234', canReply: true }]);
  await switchOnLock(app, chat);
  // The notification that already showed the code is replaced, without a new message coming.
  await expect.poll(() => shownNotifications(app)).toEqual(covered);
  await tapNotification(app, 'Thanks'); // typed before the lock came
  await expect.poll(() => shownNotifications(app)).toEqual([{ title: 'Message not sent', body: '', canReply: false }]);
  await tapNotification(app);
  await setVisibility(app, 'visible');
  await page.getByText('Thanks', { exact: true }).waitFor(); // a draft
  await page.reload();
  await answerPrompt(true);
  await page.getByTestId('lock_cover').waitFor({ state: 'detached' });
  await setVisibility(app, 'hidden');
  await write();
  await expect.poll(() => shownNotifications(app)).toEqual(covered);

  await opened();
  // A covered notification still leads to its channel once the app is in front.
  await tapNotification(app);
  await setVisibility(app, 'visible');
  await expect.poll(() => opened()).toBeGreaterThan(0);
});

test('a server whose configuration couldn’t be had at the login gets its lock with the first load', async () => {
  await switchOnLock(app, chat);
  await page.reload();
  await answerPrompt(false);
  await press('Logout');
  await press('Log out');
  await press('Connect');
  await answerPrompt(true);
  // Set after connecting, so the login itself goes on without the configuration. The 99 times
  // outlast repeated attempts, and "calm" ends the fault.
  await logIn(() => chat.control('fault', { method: 'GET', path: '/config/client', status: 400, times: 99 }));
  await page.getByRole('button', { name: 'Retry' }).waitFor();
  await chat.control('calm');
  // Nobody presses Retry: the app loads by itself once the server answers again.
  await page.getByText('Town Square').first().waitFor();
  expect(await page.getByTestId('lock_cover').count()).toBe(0);
  await setVisibility(app, 'hidden');
  // The lock is proved by its effect: no cover right after the load, but one after six minutes
  // away.
  await page.clock.setSystemTime(Date.now() + 6 * 60_000);
  await setVisibility(app, 'visible');
  await expect.poll(() => page.getByTestId('lock_cover').count()).toBe(1);
});

test('the terms stay until they are answered, whatever comes', async () => {
  await switchOnTerms();
  await opened();
  await page.goto(linkTo('boats'));
  await terms().waitFor();
  // Three ways in are tried while the terms are open: a link at the start, a link to the running
  // app and the banner of a message.
  await sendLink('repairs');
  const ann = await chat.signIn('ann');
  await ann.post((await ann.channel('boats')).id, '@bob look');
  await pressBanner(app);
  await expectNoSteering();
  await press('Accept');
  await expect.poll(() => opened()).toBeGreaterThan(0);
  expect(await terms().count()).toBe(0);
});

test('terms that were declined go with the session, also where another server takes its place', async () => {
  await app.addServer(other.url, 'Pier', 'bob');
  await switchOnTerms(other);
  await press('Decline');
  await press('OK');
  // The declined server was the one in front, so the app has fallen back to `chat`, whose channel
  // can be opened.
  await page.getByText('Boats', { exact: true }).tap();
  await page.getByRole('textbox', { name: 'Write to Boats' }).waitFor();

  // Now no other session is left, and declining leads back to the form for a server, which still
  // holds an address to connect to.
  await switchOnTerms();
  await press('Decline');
  await press('OK');
  await press('Connect');
  await page.getByRole('textbox', { name: 'Password' }).waitFor();
});
