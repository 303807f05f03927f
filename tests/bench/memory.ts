import { seededRandom } from '@server/seed/random';
import { PlainClient } from '@server/testing/plain_client';
import type { CDPSession } from 'playwright';
import { doSomething } from '../truth/neighbour';
import type { Measure } from './measure';
import { withServer } from './with_server';

const FIRST = 100;
const LAST = 3000;

/** The heap's data after 3,000 steps of two people, one of them with the app, against that after the first 100. */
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

      const random = seededRandom(1);
      let first = 0;
      for (let step = 1; step <= LAST; step++) {
        await doSomething(ann, [bob.id], random);
        const act = async ([url, number]: readonly [string, number]) => (await parts.loadDevice()).act(url, number);
        await page.evaluate(act, [url, random()] as const);
        if (step === FIRST) first = await measureData(device);
      }
      return (await measureData(device)) / first;
    }),
};

/**
 * Code grows as the browser compiles what runs often (by 0.8 MB here, two thirds of all growth). What is native isn't the
 * script's: above all the record of requests that the debugger keeps.
 */
const NO_DATA = ['code', 'native'];

interface Snapshot {
  snapshot: { meta: { node_fields: string[]; node_types: [string[]] } };
  /** The fields of one node after the other, its type first. */
  nodes: number[];
}

/** In bytes. Taking a snapshot collects the garbage. */
async function measureData(device: CDPSession) {
  const chunks: string[] = [];
  const collect = ({ chunk }: { chunk: string }) => chunks.push(chunk);
  device.on('HeapProfiler.addHeapSnapshotChunk', collect);
  await device.send('HeapProfiler.takeHeapSnapshot');
  device.off('HeapProfiler.addHeapSnapshotChunk', collect);

  const { snapshot, nodes }: Snapshot = JSON.parse(chunks.join(''));
  const {
    node_fields: fields,
    node_types: [types],
  } = snapshot.meta;
  const size = fields.indexOf('self_size');
  let sum = 0;
  for (let at = 0; at < nodes.length; at += fields.length) {
    if (!NO_DATA.includes(types[nodes[at] ?? 0] ?? '')) sum += nodes[at + size] ?? 0;
  }
  return sum;
}
