import buildOnce from './build_once';
import { tapAround } from './finger/taps';
import { walk } from './finger/walk';
import { disturbFirstVisit } from './line_trial';
import { openHarbour } from './truth/harbour';

const STEPS = 500;

/** Each trial gives a report of what it has found for a seed, or "". */
const TRIALS = {
  truth: takeVoyage,
  finger: (seed: number) => walk(seed, STEPS),
  taps: (seed: number) => tapAround(seed),
  line: disturbFirstVisit,
};

/** Runs the trials for each seed and prints how they went. Gives true when none has found anything. */
export async function soak(first = 1, count = 40, only?: keyof typeof TRIALS): Promise<boolean> {
  await buildOnce();
  const trials = Object.entries(TRIALS).filter(([name]) => !only || name === only);
  let failures = 0;
  for (let seed = first; seed < first + count; seed++) {
    for (const [name, trial] of trials) {
      const report = await trial(seed);
      if (report) failures++;
      console.log(`${report ? `${report}\nFAILED` : 'fine'}: ${name}, seed ${seed}`);
    }
  }
  return !failures;
}

async function takeVoyage(seed: number) {
  const harbour = await openHarbour();
  const { diary, differences } = await harbour.sail(seed, STEPS).finally(harbour.close);
  return differences.length ? [...diary, ...differences].join('\n') : '';
}
