import { readdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { TestServer } from '@server/testing/test_server';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ApiChannel } from '@/types/channel';
import type { ApiPostList } from '@/types/post';
import type { ApiSession } from '@/types/session';
import { HostedApp } from './hosted_app';
import { PushService } from './push_service';
import { setVisibility, shownNotifications, switchOnLock, tapNotification } from './system_notifications';

/**
 * How long a page has to claim a message. Longer than usual, so that a page on a busy machine doesn't pass for frozen.
 */
const CLAIM_MS = 8000;
const PATIENT = { timeout: 30_000 };

const chat = new TestServer();
let service: PushService;
let app: HostedApp;

beforeEach(async () => {
  service = await PushService.start();
  app = await HostedApp.start([chat.url], {
    device: 'clockBehind',
    webPush: { services: [service.url], claimMs: CLAIM_MS },
  });
  await chat.control('push', { proxy: `${app.origin}/push` });
  await app.context.addInitScript(playPushManager, service.subscription);
  await connectBrowserToService();
  await app.signIn(chat.url, 'bob');
  await app.page.getByText('Town Square').first().waitFor();
  await expect.poll(() => senders().length, PATIENT).toBe(1);
});
afterEach(async () => {
  await app.close();
  service.close();
});

test('a message reaches the app in front, frozen and closed, until the last logout', async () => {
  const { page } = app;
  const ann = await chat.signIn('ann');
  const boats = await ann.channel('boats');
  const mention = (text: string) => ann.post(boats.id, `@bob ${text}`);
  const expectShown = (text: string) =>
    expect.poll(shown, PATIENT).toEqual([{ title: boats.display_name, body: `@ann: @bob ${text}`, canReply: true }]);

  await mention('in front');
  await page.getByRole('alert').getByText('in front').waitFor();

  const debugging = await app.context.newCDPSession(page);
  await debugging.send('Debugger.enable');
  const paused = new Promise((resolve) => debugging.once('Debugger.paused', resolve));
  const woken = debugging.send('Runtime.evaluate', { expression: 'debugger' });
  await paused;
  await mention('frozen');
  await expectShown('frozen');
  expect(service.received).toHaveLength(1);
  const lateClaim = page.waitForResponse(/push\/offers/);
  await debugging.send('Debugger.disable');
  await woken;
  expect((await lateClaim).status()).toBe(410);

  await closeApp();
  await mention('closed');
  await expectShown('closed');
  await tapNotification(app, 'Coming');
  const newest = async () => {
    const { order, posts } = await ann.ask<ApiPostList>('GET', `/channels/${boats.id}/posts`);
    return posts[order[0] ?? '']?.message;
  };
  await expect.poll(newest).toBe('Coming');

  await mention('once more');
  await expectShown('once more');
  const endGap = app.line.harm(/\/posts$/, 'json', 9);
  await tapNotification(app, 'Lost');
  await expect.poll(shown).toEqual([{ title: 'Message not sent', body: 'Lost', canReply: false }]);
  endGap();

  service.status = 410;
  await mention('to a subscription that has ended');
  await expect.poll(senders).toEqual([]);
  service.status = 201;

  await page.goto(`${app.origin}/share`); // the share page can't take the tap
  await page.getByRole('heading', { name: 'Nothing to share' }).waitFor();
  await openByTap();
  await page.getByRole('article').getByText('to a subscription that has ended').waitFor();
  await expect.poll(() => senders().length, PATIENT).toBe(1);

  await setVisibility(app, 'hidden');
  await expect.poll(() => senders()[0]?.remindAt ?? 0, PATIENT).toBeGreaterThan(Date.now());
  const bob = await chat.signIn('bob');
  await closeApp();
  await bob.ask('POST', `/users/${bob.id}/sessions/revoke/all`);
  await sendPush({ type: 'session', device_id: senders()[0]?.id });
  await expect.poll(shown).toMatchObject([{ title: 'Session Expired', body: expect.stringContaining('Harbour') }]);
  await openByTap();
  await page.getByRole('textbox', { name: 'Enter Server URL' }).waitFor();
  await expect.poll(senders, PATIENT).toEqual([]);
});

test('a closed app shows nothing of a message from a server with a lock, but says that its session has ended', async () => {
  await switchOnLock(app, chat);
  await closeApp();
  const ann = await chat.signIn('ann');
  await ann.post((await ann.channel('boats')).id, '@bob the code is 1234');
  await expect.poll(shown, PATIENT).toEqual([{ title: 'New Messages', body: '', canReply: false }]);
  await sendPush({ type: 'session', device_id: senders()[0]?.id });
  await expect.poll(shown, PATIENT).toContainEqual(expect.objectContaining({ title: 'Session Expired' }));
});

test('the next person gets nothing that is sent for the one before, whose logout never reached the server', async () => {
  const [bobs] = senders();
  const [ann, bob, cleo] = await Promise.all(['ann', 'bob', 'cleo'].map((name) => chat.signIn(name)));
  const devices = async () =>
    (await bob?.ask<ApiSession[]>('GET', '/users/me/sessions'))?.map(({ device_id }) => device_id);
  await expect.poll(devices).toContain(`android_rn-v2:${bobs?.id}`);
  await chat.control('fault', { method: 'POST', path: '/users/logout', status: 500, times: 9 });
  await logOutUnheard();
  await app.signIn(chat.url, 'cleo');
  await app.page.getByText('Town Square').first().waitFor();
  await expect.poll(() => senders().length, PATIENT).toBe(1);

  const write = async (to: string | undefined, text: string) => {
    const channel = await ann?.ask<ApiChannel>('POST', '/channels/direct', [ann.id, to]);
    await ann?.post(channel?.id ?? '', text);
  };
  await setVisibility(app, 'hidden');
  for (const state of ['open', 'closed']) {
    if (state === 'closed') await closeApp();
    await write(bob?.id, 'for bob alone');
    await write(cleo?.id, `for cleo, ${state}`);
    await expect.poll(shown, PATIENT).toEqual([{ title: '@ann', body: `for cleo, ${state}`, canReply: true }]);
  }
});

test('who logs out without a connection and closes the app gets one more push at most, which shows nothing', async () => {
  const [bobs] = senders();
  await app.stopHost();
  await logOutUnheard();
  await closeApp();
  expect(senders()).toEqual([bobs]);
  await sendPush({ type: 'message', device_id: bobs?.id, message: 'for bob alone' });
  await expect.poll(senders, PATIENT).toEqual([]);
  expect([service.received.length, await shown()]).toEqual([1, []]);
});

test('an app that stays open subscribes again at a host that has lost its data', async () => {
  await app.stopHost();
  for (const file of readdirSync(app.folder)) if (file.endsWith('.json')) rmSync(join(app.folder, file));
  await app.startHost();
  await expect.poll(() => senders().length, PATIENT).toBe(1);
});

test('a hidden app subscribes again if notifications are switched off and on: the browser has ended its subscription', async () => {
  await setVisibility(app, 'hidden');
  await expect.poll(() => senders()[0]?.remindAt, PATIENT).toBeDefined();
  const told = () => app.asked.filter((path) => path === '/push/subscription').length;
  const before = told();
  const tools = await app.context.newCDPSession(app.page);
  for (const setting of ['denied', 'granted'] as const)
    await tools.send('Browser.setPermission', { permission: { name: 'notifications' }, setting, origin: app.origin });
  await expect.poll(told, PATIENT).toBeGreaterThan(before);
});

/** Replaces the page's `PushManager`, since no browser on a test machine reaches its maker's push service. */
function playPushManager(subscription: object) {
  if (!globalThis.PushManager) return;
  const made = { options: { applicationServerKey: null }, toJSON: () => subscription, unsubscribe: async () => true };
  Object.assign(PushManager.prototype, { getSubscription: async () => null, subscribe: async () => made });
}

/**
 * Delivers to the service worker what the push service takes. It does so through a window of its own, which stays when
 * the app's is frozen or closed.
 */
async function connectBrowserToService() {
  const tools = await app.context.newCDPSession(await app.context.newPage());
  const registered = new Promise<string>((resolve) =>
    tools.on(
      'ServiceWorker.workerRegistrationUpdated',
      ({ registrations: [first] }) => first && resolve(first.registrationId),
    ),
  );
  await tools.send('ServiceWorker.enable');
  const registrationId = await registered;
  service.onMessage = (data) =>
    tools.send('ServiceWorker.deliverPushMessage', { origin: app.origin, registrationId, data });
  await app.page.bringToFront();
}

/** Logs out while the server can't be told. */
async function logOutUnheard() {
  const { page } = app;
  await page.getByTestId('tab_bar.account.tab').tap();
  await page.getByRole('button', { name: /^Log out/ }).tap();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Log out' }).tap();
  await page.getByRole('button', { name: 'Continue Anyway' }).tap();
  await page.getByRole('textbox', { name: 'Enter Server URL' }).waitFor();
}

/** Closes the app. The host is restarted too, so it knows only what it has stored. */
async function closeApp() {
  await app.page.goto('about:blank');
  await app.stopHost();
  await app.startHost();
}

/**
 * Taps the notification, and goes to the address that the service worker would open. Without a real tap it may open no
 * window.
 */
async function openByTap() {
  const worker = app.context.serviceWorkers().at(-1);
  await worker?.evaluate(() => {
    Reflect.set(
      self,
      'asked',
      new Promise((openWindow) => Object.assign(Reflect.get(self, 'clients'), { openWindow })),
    );
  });
  await tapNotification(app);
  await app.page.goto(`${app.origin}${await worker?.evaluate(() => Reflect.get(self, 'asked'))}`);
}

const sendPush = (payload: object) =>
  fetch(`${app.origin}/push`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(payload),
  });

const shown = () => shownNotifications(app);

/** The servers of all subscriptions that the host has stored. */
const senders = (): { id: string; remindAt?: number }[] =>
  readdirSync(app.folder)
    .filter((file) => /^\w{32}\.json$/.test(file))
    .flatMap((file) => JSON.parse(readFileSync(join(app.folder, file), 'utf8')).senders);
