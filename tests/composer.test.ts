/*
 * Writes messages as bob while ann, connected with a client of her own, gathers the events that
 * prove their delivery. Enter sends the first message and the button sends the second, which is
 * interrupted by a reload halfway.
 */
import { TestServer } from '@server/testing/test_server';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
let app: HostedApp;

beforeEach(async () => {
  app = await HostedApp.start([chat.url], { device: 'pageZoom' });
});
afterEach(() => app.close());

test('a message is written and sent, and one that is half written outlives a reload', async () => {
  const { page } = app;
  const field = page.getByRole('textbox', { name: 'Write to Boats' });
  const ann = await chat.signIn('ann');
  // Ann has to be connected before bob sends, as her list of events is what the test searches.
  await ann.connect();
  await app.signIn(chat.url, 'bob');
  await page.getByText('Boats', { exact: true }).tap();

  await field.pressSequentially('Cast off at nine');
  await page.keyboard.press('Enter');
  await expect.poll(() => field.inputValue()).toBe('');
  await page.getByText('Cast off at nine').waitFor();
  await expect.poll(() => JSON.stringify(ann.events)).toContain('Cast off at nine');

  await field.pressSequentially('Bring the');
  await page.reload();
  // Read once without polling, so the draft must be back as soon as the field is.
  expect(await field.inputValue()).toBe('Bring the');

  await field.focus();
  await page.keyboard.type(' charts');
  const send = page.getByRole('button', { name: 'Send message' });
  // A tap by Playwright moves the screen to a button that lies beside it, which no finger can do.
  expect(await send.evaluate((button) => button.getBoundingClientRect().right <= innerWidth)).toBe(true);
  await send.tap();
  await expect.poll(() => JSON.stringify(ann.events)).toContain('Bring the charts');
  // A sent message must also leave the stored draft, or this reload would bring it back.
  await page.reload();
  expect(await field.inputValue()).toBe('');
  await ann.disconnect();
});
