import { seededRandom } from '@server/seed/random';
import { PlainClient } from '@server/testing/plain_client';
import { doSomething } from '../truth/neighbour';
import type { Measure } from './measure';
import { withServer } from './with_server';

const FIRST = 100;
const LAST = 3000;

/** The heap after 3,000 steps of two people, one of them with the app, against that after the first 100. */
export const memory: Measure = {
  aim: 1.2,
  unit: '',
  take: () =>
    withServer(false, async (page, url) => {
      await page.evaluate(async (url) => {
        const device = await parts.loadDevice();
        await device.start();
        await device.signIn(url, 'bob');
      }, url);
      const [ann, bob] = await Promise.all(['ann', 'bob'].map((name) => PlainClient.signIn(url, name)));
      if (!ann || !bob) throw new Error('Nobody is there');
      const device = await page.context().newCDPSession(page);
      const measure = async () => {
        await device.send('HeapProfiler.collectGarbage');
        await device.send('HeapProfiler.collectGarbage');
        return (await device.send('Runtime.getHeapUsage')).usedSize;
      };

      const random = seededRandom(1);
      let first = 0;
      for (let step = 1; step <= LAST; step++) {
        await doSomething(ann, [bob.id], random);
        const act = async ([url, number]: readonly [string, number]) => (await parts.loadDevice()).act(url, number);
        await page.evaluate(act, [url, random()] as const);
        if (step === FIRST) first = await measure();
      }
      return (await measure()) / first;
    }),
};
