import { TestServer } from '@server/testing/test_server';
import type { Locator, Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ApiPost } from '@/types/post';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
let app: HostedApp;
let page: Page;

beforeEach(async () => {
  app = await HostedApp.start([chat.url], { device: 'lowWindow' });
  page = app.page;
  await page.goto(app.origin);
  await field('Enter Server URL').fill(chat.url);
  await button('Connect').tap();
  await field('Email or Username').fill('bob');
  await field('Password').fill('secret');
  await button('Log In').tap();
});
afterEach(() => app.close());

const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true });

/** Holds a finger on the target until the sheet has risen under it. */
async function holdUntil(target: Locator, inSheet: Locator) {
  await target.tap({ trial: true });
  const { x = 0, y = 0 } = (await target.boundingBox()) ?? {};
  const browser = await app.context.newCDPSession(page);
  // The touch has times of its own, so that the browser takes it for a tap however long the sheet needs.
  const timestamp = Date.now() / 1000;
  await browser.send('Input.dispatchTouchEvent', {
    type: 'touchStart',
    touchPoints: [{ x: x + 10, y: y + 10 }],
    timestamp,
  });
  await inSheet.waitFor();
  await expect.poll(async () => (await inSheet.boundingBox())?.y).toBeLessThan(y);
  await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp: timestamp + 0.6 });
}

test('a long press opens a post’s menu and picks nothing in it; from there one reacts, saves and edits', async () => {
  const bob = await chat.signIn('bob');
  const { id } = await bob.post((await bob.channel('boats')).id, 'Cast off at nine');
  await page.getByText('Boats', { exact: true }).tap();
  const choose = async (name: string) => {
    await holdUntil(page.getByText('Cast off at nine'), button('Reply'));
    await button(name).tap();
    await button('Reply').waitFor({ state: 'detached' });
  };

  await choose(':eyes:');
  await button(':eyes: 1').waitFor();
  await choose('Save');
  await page.getByText('Saved', { exact: true }).waitFor();
  await choose('Edit');
  await field('Edit the post...').fill('Cast off at ten');
  await button('Save').tap();
  await expect
    .poll(() => bob.ask<ApiPost>('GET', `/posts/${id}`))
    .toMatchObject({ message: 'Cast off at ten', is_pinned: false });
});
