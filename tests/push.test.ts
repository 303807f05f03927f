import { OPENED } from '@platform/notifications/notification';
import { TestServer } from '@server/testing/test_server';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';
import { pressBanner, setVisibility, shownNotifications, tapNotification, whenKnown } from './system_notifications';

const chat = new TestServer();
let app: HostedApp;

beforeEach(async () => {
  app = await HostedApp.start([chat.url], { device: 'timeZone' });
  await chat.control('push', { proxy: `${app.origin}/push` });
});
afterEach(() => app.close());

interface SeenRequest {
  method: string;
  path: string;
  body?: { channel_id?: string; device_id?: string; device_notification_disabled?: string };
}

/** What the app has asked for since the last call. */
const requests = async (): Promise<SeenRequest[]> => (await chat.control('requests')).json();

async function openAsBob() {
  const { origin, page } = app;
  await page.evaluate(async (url) => {
    const { client } = await parts.getOrCreateAPIClient(url);
    await new parts.Client(client).login('bob', 'secret');
  }, chat.url);
  const hasDevice = async () => (await requests()).some(({ body }) => body?.device_id?.startsWith('android_rn-v2:'));
  await requests(); // those of an earlier test
  await page.goto(origin);
  await expect.poll(hasDevice).toBe(true);
  await whenKnown(app);
}

/** The channels that the app has opened since the last call. */
const viewed = async () =>
  (await requests()).flatMap(({ path, body }) => (path.endsWith('/members/me/view') ? body?.channel_id : []));

test('a message from elsewhere shows in front and in the background, and a tap opens its channel, even at a start', async () => {
  await openAsBob();
  const ann = await chat.signIn('ann');
  const [boats, repairs] = [await ann.channel('boats'), await ann.channel('repairs')];

  await viewed();
  await ann.post(boats.id, '@bob look');
  expect(await pressBanner(app)).toBe(`${boats.display_name}@ann: @bob look`);
  await expect.poll(viewed).toContain(boats.id);

  await setVisibility(app, 'hidden');
  await ann.post(repairs.id, '@bob are you there?');
  await tapNotification(app);
  await expect.poll(viewed).toContain(repairs.id);

  await ann.post(boats.id, '@bob still there?');
  await expect.poll(() => shownNotifications(app)).toHaveLength(1);
  await app.page.goto(app.origin, { waitUntil: 'domcontentloaded' });
  await tapNotification(app); // before the app has opened its databases
  await expect.poll(viewed).toContain(boats.id);
});

test('messages come again after a gateway has answered for the host', async () => {
  await openAsBob();
  app.line.harm(/^\/push\/events/, 'page');
  const asked = () => app.asked.filter((path) => path === '/push/events').length;
  const before = asked();
  await app.stopHost();
  await app.startHost();
  await expect.poll(asked, { timeout: 20_000 }).toBe(before + 3); // the last two: the host has forgotten the device
  const ann = await chat.signIn('ann');
  await ann.post((await ann.channel('boats')).id, '@bob look');
  expect(await pressBanner(app)).toContain('@ann: @bob look');
});

test('a tap reaches a window that was paused, which opens the channel once it has the app again', async () => {
  await openAsBob();
  const { context, origin, page: first } = app;
  const second = await context.newPage();
  await second.goto(origin);
  const takeBack = first.getByRole('button', { name: 'Use it here' });
  await takeBack.waitFor();
  await second.getByText('Town Square').first().waitFor();
  await setVisibility({ page: second }, 'hidden');
  const ann = await chat.signIn('ann');
  const boats = await ann.channel('boats');
  await ann.post(boats.id, '@bob look');
  await expect.poll(() => shownNotifications(app)).toHaveLength(1);
  await second.close();
  await tapNotification(app);
  await first.waitForURL(origin + OPENED);
  await takeBack.tap();
  await first.getByRole('textbox', { name: 'Write to Boats' }).waitFor();
});

test('the server hears of a late "Allow"', async () => {
  await app.context.clearPermissions();
  await openAsBob();
  await app.context.grantPermissions(['notifications']);
  const told = async () => (await requests()).map(({ body }) => body?.device_notification_disabled);
  await expect.poll(told).toContain('false');
});
