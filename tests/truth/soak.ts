import buildOnce from '../build_once';
import { openHarbour } from './harbour';

const STEPS = 500;

/** Takes one voyage for each seed and prints how it went. Gives whether all stores were true in the end. */
export async function soak(first = 1, count = 40): Promise<boolean> {
  await buildOnce();
  const harbour = await openHarbour();
  let failures = 0;
  for (let seed = first; seed < first + count; seed++) {
    const { diary, differences } = await harbour.sail(seed, STEPS);
    if (differences.length) failures++;
    const report = differences.length ? [...diary, ...differences, 'UNTRUE'] : ['true'];
    console.log(`${report.join('\n')}: seed ${seed}, ${STEPS} steps`);
  }
  harbour.close();
  return !failures;
}
