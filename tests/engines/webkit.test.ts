/*
 * Runs the shared journeys in WebKit, and a test that leaves the app's first page at various
 * moments of its start.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { test } from 'vitest';
import { until } from './driver';
import { openPhone, startHost, testJourneys } from './journeys';
import { byId } from './phone';
import { openWebKit } from './webkit';

testJourneys(openWebKit);

test('the app opens though its first page was left while it started', async () => {
  const phone = await openPhone(openWebKit);
  for (let visit = 0; visit < 12; visit++) {
    const { origin } = await startHost(); // each address has a storage of its own
    await phone.driver.goto(origin);
    // Waits from 0 to 110 ms, 10 more at each visit.
    await sleep(visit * 10);
    await phone.driver.goto(`${origin}/?another`);
    await until('the first screen', () => phone.has(byId('server_form.server_url.input')));
  }
});
