import { PlainClient } from '@server/testing/plain_client';
import type { Locator } from 'playwright';
import { HostedApp } from '../hosted_app';
import { type Measure, median } from './measure';
import { withServer } from './with_server';

const POSTS = 120;
const ROUNDS = 15;
/** Time for screens to stop moving, and for the server's answers, in ms. */
const PAUSE = 800;

/** The time from a tap on a channel until its stored posts are painted, against the same screen in plain DOM. */
export const openChannel: Measure = {
  aim: 1.3,
  unit: '',
  take: () =>
    withServer({ big: false }, async (page, url, app) => {
      await writePosts(url);
      await app.signIn(url, 'bob');
      const twin = await HostedApp.start([url]);
      try {
        await twin.page.evaluate(async (url) => (await parts.loadPlainChannel()).prepare(url), url);
        const times = { app: [] as number[], plain: [] as number[] };
        for (let round = 0; round <= ROUNDS; round++) {
          times.app.push(await timeVisit(page.getByText('Boats', { exact: true }).first()));
          times.plain.push(await timeVisit(twin.page.getByText('Boats', { exact: true }).first()));
        }
        // The first visit fetches the posts.
        return median(times.app.slice(1)) / median(times.plain.slice(1));
      } finally {
        await twin.close();
      }
    }),
};

/** Writes posts, three in a row by each person. Some hold bold words, a mention, a link or an emoji. */
async function writePosts(url: string) {
  const people = await Promise.all(['ann', 'cleo', 'dan'].map((name) => PlainClient.signIn(url, name)));
  const endings = ['', '**Bring it along.**', '', '@eve', '', 'https://harbour.example/a', '', ':smile:'];
  for (let number = 0; number < POSTS; number++) {
    const author = people[Math.floor(number / 3) % people.length];
    const message = `Entry ${number} of the log: wind from the west, all lines fast. ${endings[number % endings.length]}`;
    await author?.post((await author.channel('boats')).id, message);
  }
}

/** Gives the time of one visit in ms. Leaves the channel again. */
async function timeVisit(row: Locator): Promise<number> {
  const page = row.page();
  await row.waitFor();
  await page.waitForTimeout(PAUSE);
  const timing = await page.evaluateHandle(() => ({
    taken: new Promise<number>((resolve) => {
      const watch = ({ timeStamp }: Event) => {
        // An urgent task from within a frame is the first to run when the frame has been painted.
        const afterPaint = () =>
          scheduler.postTask(() => resolve(performance.now() - timeStamp), { priority: 'user-blocking' });
        const look = () => (document.querySelector('article') ? afterPaint() : requestAnimationFrame(look));
        requestAnimationFrame(look);
      };
      addEventListener('pointerup', watch, { capture: true, once: true });
    }),
  }));
  await row.tap();
  const taken = await timing.evaluate(({ taken }) => taken);
  await page.waitForTimeout(PAUSE);
  await page.getByRole('button', { name: 'Back' }).tap();
  await page.locator('article').first().waitFor({ state: 'detached' });
  return taken;
}
