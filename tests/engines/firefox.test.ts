import { expect, test } from 'vitest';
import { until } from './driver';
import { openFirefox } from './firefox';
import { hasOfflineCopy, openPhone, startHost, testJourneys } from './journeys';

testJourneys(openFirefox);

test('code that is lost on its way comes all the same, though a module is asked for only once', async () => {
  const { line, origin } = await startHost();
  const phone = await openPhone(openFirefox);
  await phone.open(origin);
  await until('the offline copy', () => phone.run(hasOfflineCopy));
  const code = await phone.run(async () => {
    const [name = ''] = await caches.keys();
    const cache = await caches.open(name);
    const search = (await cache.keys()).find(({ url }) => url.includes('/FindChannels'));
    return search && (await cache.delete(search)) && search.url;
  });
  line.harm(/FindChannels/, 'refusal', 2);
  expect(await phone.driver.evaluate(`import('${code}').then(() => 'loaded', String)`)).toBe('loaded');
});
