/*
 * Runs the shared journeys in Firefox, and two more tests: one of a module that fails to load, one
 * of a sign-in in a second window. Both wait for the offline copy first.
 */
import { expect, onTestFinished, test } from 'vitest';
import { StrangeServer } from '../strange_server';
import { until } from './driver';
import { openFirefox } from './firefox';
import { hasOfflineCopy, openPhone, startHost, testJourneys } from './journeys';
import { byId } from './phone';

testJourneys(openFirefox);

test('code that is lost on its way comes all the same, though a module is asked for only once', async () => {
  const { line, origin } = await startHost();
  const phone = await openPhone(openFirefox);
  await phone.open(origin);
  await until('the offline copy', () => phone.run(hasOfflineCopy));
  // Takes one module out of the offline copy and gives its address, so that the import below needs
  // the network.
  const code = await phone.run(async () => {
    const [name = ''] = await caches.keys();
    const cache = await caches.open(name);
    const search = (await cache.keys()).find(({ url }) => url.includes('/FindChannels'));
    return search && (await cache.delete(search)) && search.url;
  });
  line.harm(/FindChannels/, 'refusal', 2);
  // `String` turns a failed import into its message, which the assertion then shows.
  expect(await phone.driver.evaluate(`import('${code}').then(() => 'loaded', String)`)).toBe('loaded');
});

test('a sign-in on the chat server’s own page comes back to the app', async () => {
  const { origin } = await startHost();
  const login = await StrangeServer.start('token');
  onTestFinished(() => login.close());
  const phone = await openPhone(openFirefox);
  await phone.open(origin);
  await until('the offline copy', () => phone.run(hasOfflineCopy));
  const url = `${origin}/auth/callback?VLAUTHTOKEN=first`;
  const start = `/auth/start?1#${new URLSearchParams({ number: '7', to: `${login.url}/redirect?to=${url}` })}`;
  await phone.run((address) => {
    // Leaves what was heard on the body, where a selector can find it.
    new BroadcastChannel('sign-in').onmessage = ({ data }) => {
      document.body.dataset.heard = JSON.stringify(data);
    };
    // Browsers block windows that open without a user's action, so the press below opens this one.
    document.body.addEventListener('pointerup', () => window.open(address, '_blank'), { once: true });
  }, start);
  await phone.press(byId('server_form.server_url.input'));
  await until('the result', () => phone.has(['[data-heard]']));
  expect(await phone.run(() => document.body.dataset.heard)).toBe(JSON.stringify({ number: '7', url }));
});
