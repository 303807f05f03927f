// Neither what others write nor damage to the device's storage may keep anybody out.
import { TestServer } from '@server/testing/test_server';
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
let app: HostedApp;
let page: Page;
let errors: string[];

beforeEach(async () => {
  app = await HostedApp.start([chat.url], { device: 'timeZone' });
  page = app.page;
  errors = [];
  page.on('pageerror', ({ message }) => errors.push(message));
});
afterEach(() => app.close());

const showsHome = () => page.getByText('Town Square').first().waitFor();

async function signIn(name: string) {
  await app.signIn(chat.url, name);
  await showsHome();
}

test('values of the wrong type count as absent, also at the next start', async () => {
  const [ann, bob] = await Promise.all([chat.signIn('ann'), chat.signIn('bob')]);
  await ann.ask('PUT', '/users/me/patch', { props: { customStatus: '{"emoji":1,"text":{}}' } });
  const direct = await ann.ask<{ id: string }>('POST', '/channels/direct', [ann.id, bob.id]);
  await ann.post(direct.id, 'hello');
  const theme = { user_id: bob.id, category: 'theme', name: '', value: '{"sidebarBg":5}' };
  await bob.ask('PUT', '/users/me/preferences', [theme]);
  await chat.control('fault', { path: '/status/ids', body: [{ user_id: ann.id, status: '__proto__' }], times: 99 });

  await signIn('bob');
  await page.reload();
  await page.getByTestId('user_status.indicator.__proto__').first().waitFor();
  const { id: team_id } = await bob.ask<{ id: string }>('GET', '/teams/name/harbour');
  const category = { id: 'odd', team_id, type: '__proto__', display_name: 'Oddities', channel_ids: [] };
  const data = { team_id, category: JSON.stringify(category) };
  await chat.control('event', { event: 'sidebar_category_created', data, broadcast: { team_id } });
  await page.getByText('Oddities').waitFor();
  expect(errors).toEqual([]);
});

test('a session that can’t be decrypted leads to the sign-in', async () => {
  await signIn('ann');
  await app.openParts();
  await page.evaluate(async () => {
    const opening = indexedDB.open('credentials');
    await new Promise((resolve) => opening.addEventListener('success', resolve));
    const losing = opening.result.transaction('keys', 'readwrite').objectStore('keys').clear();
    await new Promise((resolve) => losing.transaction?.addEventListener('complete', resolve));
  });
  await signIn('ann');
});

test('without the app’s own database a server still opens, offline too', async () => {
  await signIn('ann');
  await app.openParts();
  await page.evaluate(() => parts.deleteFile('app.db'));
  await app.stopHost();
  await page.goto(app.origin);
  await showsHome();
});
