import { TestServer } from '@server/testing/test_server';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ApiChannelMembership } from '@/types/channel';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
let app: HostedApp;

beforeEach(async () => {
  app = await HostedApp.start([chat.url], { device: 'moreContrast' });
  await app.page.setViewportSize({ width: 1100, height: 800 });
  await app.signIn(chat.url, 'bob');
});
afterEach(() => app.close());

test('the channel that comes in place of a lost one is read once the person sees it', async () => {
  const { page } = app;
  const [ann, bob] = await Promise.all([chat.signIn('ann'), chat.signIn('bob')]);
  const [boats, square] = await Promise.all([ann.channel('boats'), ann.channel('town-square')]);
  const mentions = async () =>
    (await bob.ask<ApiChannelMembership>('GET', `/channels/${square.id}/members/me`)).mention_count;
  await page.getByText('Boats', { exact: true }).first().tap();
  await page.getByRole('textbox', { name: 'Write to Boats' }).waitFor();

  await page.getByTestId('tab_bar.search.tab').tap();
  await ann.fetch('DELETE', `/channels/${boats.id}/members/${bob.id}`);
  await ann.post(square.id, '@bob, look');
  await page.waitForTimeout(1000); // for what mustn't happen
  expect(await mentions()).toBe(1);
  await page.getByTestId('tab_bar.home.tab').tap();
  await page.getByRole('textbox', { name: 'Write to Town Square' }).waitFor();
  await expect.poll(mentions).toBe(0);
});
