/*
 * Checks that touches press no more than they should. The first test leaves the tapping to
 * `tapAround`, once for a phone and once for a tablet; the second sends a single touch by hand and
 * looks at the server's list of requests.
 */
import { TestServer } from '@server/testing/test_server';
import { expect, onTestFinished, test } from 'vitest';
import { tapAround } from './finger/taps';
import { HostedApp } from './hosted_app';

const chat = new TestServer();

/** Where a second tap once met a message, an emoji or a server's icon, or took back what the first one had done. */
const PLAN = {
  Home: [/^Workbench/],
  Channel: [/^Add Reaction/, /^\W?Acknowledge/],
  ChannelInfo: [/^close/, /^\W?Mute/],
};

test.concurrent.each([
  ['a phone', 1, { ...PLAN, Channel: [/header\.back/, ...PLAN.Channel] }],
  ['a tablet', 10, PLAN],
])(
  'on %s a double tap does no more than a tap, and a broad finger presses only what lies under it',
  async (_device, seed, plan) => {
    const report = await tapAround(seed, plan);
    // An empty report means that nothing went wrong; otherwise its text becomes the failure's
    // message.
    expect(report, report).toBe('');
  },
  900_000,
);

test('a finger that was on its way when a channel came acknowledges nothing there', async () => {
  const bob = await chat.signIn('bob');
  const boats = await bob.channel('boats');
  await bob.post(boats.id, 'Seen?', { metadata: { priority: { priority: 'urgent', requested_ack: true } } });
  const app = await HostedApp.start([chat.url]);
  onTestFinished(() => app.close());
  const { context, page } = app;
  await app.signIn(chat.url, 'ann');
  const isAcknowledged = async () => {
    const requests: { path: string }[] = await (await chat.control('requests')).json();
    return requests.some(({ path }) => path.endsWith('/ack'));
  };

  const button = page.getByRole('button', { name: /^\W?Acknowledge$/ });
  const device = await context.newCDPSession(page);
  await page.getByText('Boats', { exact: true }).tap();
  // Taken before the wait for the button's place, so the touch is dated earlier than the moment it
  // is sent.
  const timestamp = Date.now() / 1000; // to the page, the finger lands then
  const { x = 0, y = 0 } = (await button.boundingBox()) ?? {};
  const touchPoints = [{ x: x + 5, y: y + 5 }];
  // Sent through the protocol because `tap()` takes no timestamp.
  await device.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp });
  await device.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
  await page.waitForTimeout(500);
  expect(await isAcknowledged()).toBe(false);
  // An ordinary tap on the same button does acknowledge, so the silence before wasn't due to a
  // dead button.
  await button.tap();
  await expect.poll(isAcknowledged).toBe(true);
});
