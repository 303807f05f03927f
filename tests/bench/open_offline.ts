import type { AddressInfo } from 'node:net';
import { ChatServer } from '@server/chat_server';
import { PlainClient } from '@server/testing/plain_client';
import { HostedApp } from '../hosted_app';
import { type Measure, median } from './measure';

const ROUNDS = 9;
const FEW_CHANNELS = 30;
/**
 * When nothing was asked for so long, the requests that follow a load, such as those for unread channels' posts, have
 * ended.
 */
const QUIET_MS = 2000;
const ROW = '[data-testid="channel_list.categories"] h2 + div button';

/** The time until channels show, without a network: on a big server, against one with few channels. */
export const openOffline: Measure = {
  aim: 1.3,
  unit: '',
  async take() {
    const [big, small] = await Promise.all([signIn(true), signIn(false)]);
    const times: { big: number[]; small: number[] } = { big: [], small: [] };
    for (let round = 0; round < ROUNDS; round++) {
      times.big.push(await big.open());
      times.small.push(await small.open());
    }
    await Promise.all([big.end(), small.end()]);
    return median(times.big) / median(times.small);
  },
};

/** Signs in as `ann`, who is in every channel. */
async function signIn(isBig: boolean) {
  const server = new ChatServer('secret', { big: isBig }).createServer();
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const url = `http://localhost:${(server.address() as AddressInfo).port}`;
  if (!isBig) await addChannels(url);

  const app = await HostedApp.start([url]);
  const { context, page } = app;
  await app.signIn(url, 'ann');
  await page.locator(ROW).first().waitFor({ timeout: 120_000 });
  await page.getByTestId('channel_list.loading').waitFor({ state: 'detached', timeout: 120_000 });
  await new Promise<void>((resolve) => {
    const quiet = setTimeout(resolve, QUIET_MS);
    server.on('request', () => quiet.refresh());
  });
  await page.goto('about:blank'); // stays open, since the browser ends with its last page
  await context.setOffline(true);

  return {
    /** In ms, from the beginning of the page. */
    async open() {
      const opened = await context.newPage();
      await opened.goto(app.origin);
      await opened.waitForFunction((row) => document.querySelector(row), ROW, { polling: 'raf' });
      const time = await opened.evaluate(() => performance.now());
      await opened.close();
      return time;
    },
    async end() {
      await app.close();
      server.close().closeAllConnections();
    },
  };
}

async function addChannels(url: string) {
  const ann = await PlainClient.signIn(url, 'ann');
  const [team] = await ann.ask<{ id: string }[]>('GET', '/users/me/teams');
  const channels = await ann.ask<unknown[]>('GET', `/users/me/teams/${team?.id}/channels`);
  for (let number = channels.length; number < FEW_CHANNELS; number++) {
    const name = `berth-${number}`;
    await ann.ask('POST', '/channels', { team_id: team?.id, name, display_name: `Berth ${number}`, type: 'O' });
  }
}
