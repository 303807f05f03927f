/** Prepares what `npm start` runs, so that it starts at once. A host that is running goes on with what it has loaded. */
import { buildApp, installPackages } from './set_up.mjs';

installPackages();
buildApp();
