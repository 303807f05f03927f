import { afterEach } from 'vitest';
import { watchTurns } from '../app/utils/async/testing/turn_watch';

/** Longer than any work of a test has its turn, also on a busy machine. In milliseconds. */
const PATIENCE = 10_000;

const stuck: Error[] = [];
watchTurns(PATIENCE, (error) => stuck.push(error));

/** The app may have caught the errors, so they fail the test by themselves. Vitest lists each one of an array. */
afterEach(() => {
  if (stuck.length) throw stuck.splice(0);
});
