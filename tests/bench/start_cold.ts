import { join } from 'node:path';
import { chromium } from 'playwright';
import { launchOptions } from '../../scripts/set_up.mjs';
import type { HostedApp } from '../hosted_app';
import { type Measure, median } from './measure';
import { CHANNEL, timeUntilSeen } from './start';
import { withServer } from './with_server';

const ROUNDS = 9;
/** Phones are so much slower than the machine that measures. */
const SLOWNESS = 4;
/** Without the flags of the tests' browser: some of them let a still page show sooner than people see it. */
const PHONE = {
  deviceScaleFactor: 2,
  executablePath: launchOptions().executablePath,
  hasTouch: true,
  isMobile: true,
  viewport: { width: 390, height: 844 },
};
/** Until the browser has stored what it keeps of a page's code. */
const STORING_MS = 1500;

/**
 * The time until a channel's row shows, when the browser was closed before, as phones do with apps, against a page
 * without code from the same host.
 */
export const startCold: Measure = {
  aim: 1.8,
  unit: '',
  take: () =>
    withServer({ big: false }, async (page, url, app) => {
      await app.signIn(url, 'ann');
      await page.locator(CHANNEL).first().waitFor();
      await page.waitForTimeout(3000); // until the loads of the login are over
      await app.context.close();
      const times = { app: [] as number[], still: [] as number[] };
      for (let round = 0; round < ROUNDS; round++) {
        times.still.push(await timeStart(app, '/notices.txt', 'pre'));
        times.app.push(await timeStart(app, '/', CHANNEL));
      }
      return median(times.app) / median(times.still);
    }),
};

async function timeStart({ folder, origin }: HostedApp, path: string, selector: string) {
  const context = await chromium.launchPersistentContext(join(folder, 'profile'), PHONE);
  const page = context.pages()[0] ?? (await context.newPage());
  const device = await context.newCDPSession(page);
  await device.send('Emulation.setCPUThrottlingRate', { rate: SLOWNESS });
  const time = await timeUntilSeen(page, origin + path, selector);
  await page.waitForTimeout(STORING_MS);
  await context.close();
  return time;
}
