/*
 * Tests that a server on which the user has no team doesn't trap them: the list of servers still
 * leads back to another one.
 */
import { TestServer } from '@server/testing/test_server';
import { afterAll, beforeAll, test } from 'vitest';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
const teamless = new TestServer();
let app: HostedApp;

beforeAll(async () => {
  app = await HostedApp.start([chat.url, teamless.url], { device: 'moreContrast' });
});
afterAll(() => app.close());

test('whoever is in no team of a server can go to another one', async () => {
  const { page } = app;
  await app.signIn(chat.url, 'bob');
  await page.getByText('Town Square').first().waitFor();
  // Set before the server is added, so its first load already finds no teams. The pattern covers
  // the teams and the memberships.
  await teamless.control('fault', { method: 'GET', path: '/users/me/teams(/members)?$', body: [], times: 99 });
  await app.addServer(teamless.url, 'Pier', 'ann');
  await page.getByText('Select a team').waitFor();
  await page.getByTestId('channel_list.servers.server_icon').tap();
  await page.getByTestId(`server_item.${chat.url}`).tap();
  await page.getByText('Town Square').first().waitFor();
});
