import type { Page } from 'playwright';
import { type Measure, median } from './measure';
import { withServer } from './with_server';

const ROUNDS = 11;
export const CHANNEL = '[data-testid="channel_list.categories"] h2 + div button';

/** The time until a channel's row shows, against a bare page that opens the same database with the same worker. */
export const start: Measure = {
  aim: 1.5,
  unit: '',
  take: () =>
    withServer({ big: false }, async (page, url, app) => {
      await app.signIn(url, 'ann');
      await page.locator(CHANNEL).first().waitFor();
      await page.waitForTimeout(2000); // until the loads of the login are over
      const times = { app: [] as number[], bare: [] as number[] };
      for (let round = 0; round < ROUNDS; round++) {
        times.app.push(await timeRow(page, app.origin, CHANNEL));
        times.bare.push(await timeRow(page, `${app.origin}/tests/bench/bare_start.html`, 'button'));
      }
      return median(times.app) / median(times.bare);
    }),
};

async function timeRow(page: Page, address: string, row: string): Promise<number> {
  await page.goto('about:blank');
  await page.waitForTimeout(500); // until the browser has freed the files of the page before
  return timeUntilSeen(page, address, row);
}

/** In ms, from the beginning of the page. */
export async function timeUntilSeen(page: Page, address: string, selector: string): Promise<number> {
  await page.goto(address, { waitUntil: 'commit' });
  // The page takes the time itself: once the element shows, the app goes on with other work, and would answer late.
  const findTime = (selector: string) =>
    document.querySelector(selector)?.checkVisibility({ checkOpacity: true }) && performance.now();
  const time = await page.waitForFunction(findTime, selector, { polling: 'raf' });
  return Number(await time.jsonValue());
}
