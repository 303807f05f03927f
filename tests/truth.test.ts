/*
 * Sails two voyages of 300 steps in one harbour, opened once for both. The seed's bits choose the
 * kind: 5 is 4 + 1, rough and with two people.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openHarbour } from './truth/harbour';

let harbour: Awaited<ReturnType<typeof openHarbour>>;

beforeAll(async () => {
  harbour = await openHarbour();
});
afterAll(() => harbour.close());

test.each([
  ['with collapsed threads, one person on two devices', 2],
  ['while requests fail as well, two people', 5],
])('whatever happens, stores agree with the server in the end: %s', async (_what, seed) => {
  const { differences } = await harbour.sail(seed, 300);
  expect(differences).toEqual([]);
});
