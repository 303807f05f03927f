/** The app's screens in one language, on one page: `npm run languages -- fr`. Lists the texts that are cut off. */
import { installPackages, provideChromium, runModule } from './set_up.mjs';

installPackages();
provideChromium();
await runModule('/tests/languages/show.ts', ({ show }) => show(process.argv.slice(2)));
