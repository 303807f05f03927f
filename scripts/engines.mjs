/** One journey through the built app in Firefox, and one in WebKit. `npm run engines -- -t WebKit` takes one. */
import { buildApp, installPackages, provideEngines, runPackage } from './set_up.mjs';

installPackages();
provideEngines();
buildApp();
runPackage('vitest', ['run', '--mode', 'engines', ...process.argv.slice(2)]);
