/** Journeys through the built app in Firefox and in WebKit. `npm run engines -- webkit` takes one of them. */
import { buildApp, installPackages, provideEngines, runPackage } from './set_up.mjs';

installPackages();
provideEngines();
buildApp();
runPackage('vitest', ['run', '--mode', 'engines', ...process.argv.slice(2)]);
