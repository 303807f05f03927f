import { TestServer } from '@server/testing/test_server';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ApiChannelBookmark } from '@/types/bookmark';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
let app: HostedApp;

beforeEach(async () => {
  // The server's redirects lead to "localhost".
  app = await HostedApp.start([chat.url, chat.url.replace('127.0.0.1', 'localhost')], { device: 'largeText' });
  await app.signIn(chat.url, 'bob');
});
afterEach(() => app.close());

const field = (name: string) => app.page.getByRole('textbox', { name, exact: true });
const button = (name: string) => app.page.getByRole('button', { name, exact: true });

async function pickAndSave(opener: string, name: string) {
  const dialog = app.page.waitForEvent('filechooser');
  await app.page.getByRole('dialog').getByRole('button', { name: opener }).tap();
  await (await dialog).setFiles({ name, mimeType: 'text/plain', buffer: Buffer.from(`This is ${name}`) });
  await expect.poll(() => field('Title').inputValue()).toBe(name);
  await button('Save').tap();
  await field('Title').waitFor({ state: 'detached' });
}

test('a typed link is bookmarked where it leads, with its title and icon; a file is added and replaced', async () => {
  await app.page.getByText('Boats', { exact: true }).tap();
  await button('Add a bookmark').tap();
  await button('Add a link').tap();
  await field('Link').fill(`${chat.url}/s/handbook`);
  await button('Save').tap();
  const icon = button('Handbook').locator('img');
  await expect.poll(() => icon.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(1);

  await button('Add a bookmark').tap();
  await pickAndSave('Attach a file', 'old.txt');
  await button('old.txt').click({ delay: 700 });
  await button('Edit').tap();
  await pickAndSave('Remove old.txt', 'new.txt');
  await button('new.txt').waitFor();

  const ann = await chat.signIn('ann');
  const bookmarks = await ann.ask<ApiChannelBookmark[]>(
    'GET',
    `/channels/${(await ann.channel('boats')).id}/bookmarks`,
  );
  expect(bookmarks.slice(2)).toMatchObject([
    { link_url: expect.stringMatching(/\/site\/handbook$/) },
    { display_name: 'new.txt', file: { name: 'new.txt' } },
  ]);
});
