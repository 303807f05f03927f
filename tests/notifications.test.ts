/*
 * Tests the way of a push message from the app's host to the page or to the system's
 * notifications. `register` signs in and builds `sendingId`, which `push` puts into each message
 * as a chat server would. The page answers through a `PressedBlock`, and `delivered` asks it what
 * the system shows. A push is handled some time after it was accepted, so most results are polled
 * for.
 */
import { OPENED } from '@platform/notifications/notification';
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';
import { PressedBlock } from './platform/pressing';
import { StrangeServer } from './strange_server';
import { setVisibility, tapNotification, whenKnown } from './system_notifications';

let chat: StrangeServer;
let app: HostedApp;
let sendingId: string;
let first: PressedBlock;

beforeEach(async () => {
  chat = await StrangeServer.start('token');
  app = await HostedApp.start([chat.url]);
  first = await openPlatform(app.page);
  await register(first);
});
afterEach(async () => {
  await app.close();
  chat.close();
});

test('in front the app decides; in the background the system shows the message, which can be answered and opened', async () => {
  await push('Hello');
  await expect.poll(first.answer).toBe('in front: Hello');
  expect(await delivered()).toBe('[]');

  await setVisibility(app, 'hidden');
  await push('Are you there?');
  await expect.poll(first.answer).toBe('in the background: Are you there?');
  await tapNotification(app, 'Yes');
  const sent = { method: 'POST', url: '/api/v4/posts', headers: { authorization: 'Bearer token' } };
  // The answer is sent to the chat server with the user's token, though the app stays in the
  // background.
  await expect.poll(() => chat.log.at(-1)).toMatchObject(sent);

  await push('Look');
  await tapNotification(app);
  await expect.poll(first.answer).toBe('opened: Look');

  await push('Old news');
  await expect.poll(delivered).toBe('["Old news"]');
  await push('', { type: 'clear' });
  await expect.poll(delivered).toBe('[]');
});

test('the server of a message is known from its sending id alone, and what is unverified does nothing', async () => {
  const other = 'https://other.example.com';
  // Keeps the first 32 characters of the id and puts the mark of another server behind them.
  const ofOther = sendingId.slice(0, 32) + (await first.ask('Mark of server', other));
  await setVisibility(app, 'hidden');
  await push('Genuine');
  // Its address names the known server, but its mark doesn't, so nothing is shown. "In another’s
  // name" is the reverse and does appear, as its mark is right.
  await push('From a server that was left', { device_id: ofOther, server_url: chat.url, channel_id: 'one' });
  await push('Unverified', { verified: 'false', channel_id: 'two' });
  // Would take "Genuine" away if it were heeded.
  await push('', { verified: 'false', type: 'clear' });
  await push('In another’s name', { server_url: other, channel_id: 'three' });
  await push('Ill-typed', { channel_id: 'four', root_id: 'root', is_crt_enabled: { toString: 1 }, channel_name: {} });
  // Sorted, as the order in which the messages arrive doesn't matter here.
  const shown = async () => JSON.parse((await delivered()) ?? '').sort();
  await expect.poll(shown).toEqual(['Genuine', 'Ill-typed', 'In another’s name']);
  await first.ask('Remove of server', chat.url);
  await expect.poll(shown).toEqual([]);
});

test('of two windows only the newer one hears of a message', async () => {
  const newer = await app.context.newPage();
  const second = await openPlatform(newer);
  // Also replaces the shared `sendingId`, so the push below goes to the id that the newer window
  // got.
  await register(second);
  expect(await delivered()).toBe('[]');
  await push('Which one?');
  await expect.poll(second.answer).toBe('in front: Which one?');
  // This is still the answer to "Show delivered" above, so the older window has heard nothing
  // since.
  expect(await first.answer()).toBe('[]');
  await newer.close();
});

test('a tap finds the app closed, and opens it with the notification', async () => {
  const { page } = app;
  await setVisibility(app, 'hidden');
  await push('Wake up');
  await expect.poll(delivered).toBe('["Wake up"]');
  await page.evaluate(() =>
    addEventListener('pagehide', () => {
      for (const start = Date.now(); Date.now() - start < 400; ); // a slow phone still lists the window at the tap
    }),
  );
  await page.goto('about:blank');
  await tapNotification(app);
  const isLeft = (address: string) => caches.match(address).then(Boolean);
  // The worker leaves the notification in the cache under the address `OPENED`. The page may look
  // for it after that.
  await expect.poll(() => app.context.serviceWorkers().at(-1)?.evaluate(isLeft, OPENED)).toBe(true);
  const opened = await openPlatform(page);
  // Gives the page the address that a start from a notification has, without loading it again.
  await page.evaluate((address) => history.replaceState(null, '', address), OPENED);
  expect(await opened.ask('What opened the app')).toContain('Wake up');
  // The notification is handed over once. A second question gets nothing.
  expect(await opened.ask('What opened the app')).toBe('null');
});

async function openPlatform(page: Page) {
  await page.goto(`${app.origin}/tests/platform.html`);
  return new PressedBlock(page, 'Notifications');
}

async function register(block: PressedBlock) {
  await block.ask('Sign in to server', chat.url);
  const mark = await block.ask('Mark of server', chat.url);
  // The id of the device comes first and the mark of the server last, which is the order the
  // forged id above relies on.
  sendingId = `${await block.ask('Register')}${mark}`;
  await whenKnown(app);
}

/** Sends a push message as the chat server does. */
async function push(message: string, more = {}) {
  const payload = { type: 'message', channel_id: 'town', channel_name: 'Town', message, ...more };
  const body = JSON.stringify({ device_id: `kind:${sendingId}`, ...payload });
  const headers = { 'content-type': 'application/json' };
  // The status tells that the message was accepted, not that it has been shown.
  expect((await fetch(`${app.origin}/push`, { method: 'POST', headers, body })).status).toBe(200);
}

const delivered = () => first.ask('Show delivered');
