/*
 * Plays a person at a tablet while the server's data or the device's place changes around them.
 * Before each test a new app is started, sized and signed in as bob, and it is closed afterwards;
 * the one `chat` server serves both tests. A second client, from `chat.signIn`, acts from
 * elsewhere. The tests then wait until the page or the server shows what should follow.
 */
import { TestServer } from '@server/testing/test_server';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ApiChannelMembership } from '@/types/channel';
import type { ApiPost } from '@/types/post';
import { HostedApp } from './hosted_app';
import { setVisibility } from './system_notifications';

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
  // Asks the server, not the page, as only there can one see whether the channel has been read.
  const mentions = async () =>
    (await bob.ask<ApiChannelMembership>('GET', `/channels/${square.id}/members/me`)).mention_count;
  await page.getByText('Boats', { exact: true }).first().tap();
  await page.getByRole('textbox', { name: 'Write to Boats' }).waitFor();

  // Hides the open channel behind another tab, so that bob loses Boats while he can't see what
  // takes its place.
  await page.getByTestId('tab_bar.search.tab').tap();
  await ann.fetch('DELETE', `/channels/${boats.id}/members/${bob.id}`);
  await ann.post(square.id, '@bob, look');
  await page.waitForTimeout(1000); // for what mustn't happen
  expect(await mentions()).toBe(1);
  await page.getByTestId('tab_bar.home.tab').tap();
  await page.getByRole('textbox', { name: 'Write to Town Square' }).waitFor();
  // Polled, since the request that marks the channel as read may arrive after the text box is
  // shown.
  await expect.poll(mentions).toBe(0);
});

test('on a journey, a channel that stays open shows the days and times of the account’s zone, or of the new place', async () => {
  const { context, page } = app;
  const device = await context.newCDPSession(page);
  const bob = await chat.signIn('bob');
  const { id } = await bob.channel('boats');
  const { posts } = await bob.ask<{ posts: Record<string, ApiPost> }>('GET', `/channels/${id}/posts`);
  const first = Math.min(...Object.values(posts).map(({ create_at }) => create_at));
  const travel = async (timezoneId: string) => {
    // The zone changes while the page is hidden, so the app comes back to a place that is already
    // new.
    await setVisibility(app, 'hidden');
    await device.send('Emulation.setTimezoneOverride', { timezoneId });
    await setVisibility(app, 'visible');
  };
  const choose = (manualTimezone: string) =>
    bob.ask('PUT', '/users/me/patch', { timezone: { useAutomaticTimezone: 'false', manualTimezone } });
  const seesTimesOf = async (timeZone: string) => {
    const day = new Date(first).toLocaleDateString('en', { timeZone, month: 'short', day: 'numeric' });
    // The comma or the end must follow, or else "Jan 1" would also be found in "Jan 12".
    await page.getByText(new RegExp(`^${day}(,|$)`)).waitFor();
    const time = new Date(first).toLocaleTimeString('en', { timeZone, timeStyle: 'short' });
    await page.getByText(time, { exact: true }).first().waitFor();
  };

  await page.getByText('Boats', { exact: true }).first().tap();
  const [west, east] = ['Pacific/Pago_Pago', 'Pacific/Kiritimati']; // 25 hours apart
  // At that distance no moment has the same date in both zones, so each step after the first must
  // change what is shown. The third chooses west while the device is still in the east; the fourth
  // clears the choice, and the device's zone counts again.
  for (const [move, to, zone] of [
    [travel, west, west],
    [travel, east, east],
    [choose, west, west],
    [choose, '', east],
    [travel, west, west],
  ] as const) {
    await move(to);
    await seesTimesOf(zone);
  }
});
