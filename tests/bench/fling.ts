import type { CDPSession, Page } from 'playwright';
import type { Flings } from './fling_page';
import { type Measure, median } from './measure';
import { withServer } from './with_server';

const RUNS = 12;
const FLINGS = 8;
/** How long the list flies after the finger has left, in ms. */
const FLIGHT = 500;

/** The part of all frames that is missed in flings through 5,000 posts. */
export const fling: Measure = {
  aim: 1,
  unit: '%',
  take: () => takeMedian({ slowdown: 1 }, ({ missed, frames }) => missed / frames),
};

/**
 * The part of the time in which such a fling shows a gap where posts belong, on a phone that is four times as slow. The
 * page can't draw every frame there, but the browser scrolls on without it.
 */
export const flingGaps: Measure = {
  aim: 1,
  unit: '%',
  take: () => takeMedian({ slowdown: 4 }, ({ gaps, time }) => gaps / time),
};

const takeMedian = ({ slowdown }: { slowdown: number }, shareOf: (flings: Flings) => number) =>
  withServer({ big: false }, async (page, url) => {
    await page.evaluate(async (url) => (await parts.loadFling()).prepare(url), url);
    const device = await page.context().newCDPSession(page);
    const shares = [];
    for (let run = 0; run < RUNS; run++) {
      await page.evaluate(async () => (await parts.loadFling()).show());
      await device.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
      await page.evaluate(async () => (await parts.loadFling()).startCounting());
      for (let count = 0; count < FLINGS; count++) {
        await swipeDown(page, device);
        await page.waitForTimeout(FLIGHT);
      }
      shares.push(100 * shareOf(await page.evaluate(async () => (await parts.loadFling()).stopCounting())));
      await device.send('Emulation.setCPUThrottlingRate', { rate: 1 });
    }
    return median(shares); // the first run also warms the code up
  });

/** Swipes down. The touches bring their own times, so that the finger is equally fast however late the page answers. */
async function swipeDown(page: Page, device: CDPSession) {
  const STEPS = 8;
  const start = Date.now() / 1000;
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', step: number) =>
    device.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x: 200, y: 150 + step * 70 }],
      timestamp: start + step * 0.012,
    });
  const sent = [touch('touchStart', 0)];
  for (let step = 1; step <= STEPS; step++) {
    await page.waitForTimeout(12);
    sent.push(touch('touchMove', step));
  }
  await Promise.all([...sent, touch('touchEnd', STEPS)]);
}
