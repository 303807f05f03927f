import type { Page } from 'playwright';
import { measureLongestScript } from './longest_script';
import { type Measure, median } from './measure';
import { withServer } from './with_server';

const ROUNDS = 5;
const SLOWDOWN = 4;

/**
 * The time from the login to a big server until everything is stored, against the same answers and rows through the
 * bare engine.
 */
export const firstLoad: Measure = {
  aim: 2,
  unit: '',
  async take() {
    const times = await timeLoads();
    return median(times.map(({ load }) => load)) / median(times.map(({ bare }) => bare));
  },
};

/** The part of that time after which the list of the first team's channels shows. */
export const firstList: Measure = {
  aim: 0.9,
  unit: '',
  take: async () => median((await timeLoads()).map(({ list, load }) => list / load)),
};

/** The longest task of such a load on a page that is four times as slow. A busy machine can only lengthen it. */
export const firstLoadTask: Measure = {
  aim: 100,
  unit: 'ms',
  async take() {
    const times = [];
    for (let round = 0; round < ROUNDS; round++) times.push(await withServer({ big: true }, measureLoad));
    return SLOWDOWN * Math.min(...times);
  },
};

async function measureLoad(page: Page, url: string): Promise<number> {
  await page.evaluate(async () => (await parts.loadFirstLoad()).start());
  const signIn = () => page.evaluate(async (url) => (await parts.loadFirstLoad()).signIn(url, 'ann'), url);
  return measureLongestScript(page, signIn);
}

const timeLoads = () =>
  withServer({ big: true }, async (page, url) => {
    const times = [];
    for (let round = 0; round < ROUNDS; round++) {
      times.push(await page.evaluate(async (url) => (await parts.loadFirstLoad()).timeFirstLoad(url), url));
    }
    return times;
  });
