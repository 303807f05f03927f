/**
 * Runs `tests/truth/`, `tests/finger/` and `tests/line_trial.ts` for a long time: `npm run soak -- FIRST COUNT` takes that
 * many seeds, from the first one on. With `truth`, `finger`, `taps` or `line` after them, only that one runs; 8 seeds of
 * `taps` try every screen.
 */
import { installPackages, provideChromium, runModule } from './set_up.mjs';

installPackages();
provideChromium();
const words = process.argv.slice(2);
const only = words.find((word) => ['truth', 'finger', 'taps', 'line'].includes(word));
const [first, count] = words.filter((word) => word !== only).map(Number);
await runModule('/tests/soak.ts', async ({ soak }) => {
  if (!(await soak(first, count, only))) process.exitCode = 1;
});
