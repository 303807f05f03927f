/** The truth test for a long time: `npm run soak -- FIRST COUNT` takes that many seeds, from the first one on. */
import { installPackages, provideChromium, runModule } from './set_up.mjs';

installPackages();
provideChromium();
const [first, count] = process.argv.slice(2).map(Number);
await runModule('/tests/truth/soak.ts', async ({ soak }) => {
  if (!(await soak(first, count))) process.exitCode = 1;
});
