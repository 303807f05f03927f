/** The truth test for a long time: `npm run soak -- FIRST COUNT` takes that many seeds, from the first one on. */
import { installPackages, provideChromium } from './set_up.mjs';

installPackages();
provideChromium();
const { createServer } = await import('vite'); // it alone finds the app's modules
const vite = await createServer({ logLevel: 'error', server: { middlewareMode: true, watch: null, ws: false } });
const { soak } = await vite.ssrLoadModule('/tests/truth/soak.ts');
const [first, count] = process.argv.slice(2).map(Number);
if (!(await soak(first, count))) process.exitCode = 1;
await vite.close();
