import { TestServer } from '@server/testing/test_server';
import { afterAll, beforeAll, test } from 'vitest';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
let app: HostedApp;

/** Some servers write an empty list as `null`. */
const withNulls = (json: string) => json.replaceAll('[]', 'null');
/** By these the host knows that the app is asking. Playwright leaves them out. */
const AS_APP = { 'sec-fetch-site': 'same-origin', 'sec-fetch-dest': 'empty' };

beforeAll(async () => {
  app = await HostedApp.start([chat.url], { device: 'clockBehind' });
  await app.context.route('**/relay/**', async (route) => {
    const request = route.request();
    if (request.resourceType() !== 'fetch') return route.continue();
    const response = await route.fetch({ headers: { ...request.headers(), ...AS_APP } });
    await route.fulfill({ response, body: withNulls(await response.text()) });
  });
  await app.context.routeWebSocket('**/websocket*', (socket) => {
    socket.connectToServer().onMessage((event) => socket.send(withNulls(event.toString())));
  });
});
afterAll(() => app.close());

test('where empty lists come as `null`, a newcomer joins a team, writes, reads a thread and searches', async () => {
  const { page } = app;
  await app.signIn(chat.url, 'wes');
  await page.getByTestId('team_list.flat_list').getByText('Harbour').tap();
  await page.getByText('Town Square').first().tap();
  await page.getByRole('textbox', { name: 'Write to Town Square' }).fill('Where do I moor?');
  await page.getByRole('button', { name: 'Send message' }).tap();
  await page.getByRole('article').filter({ hasText: 'Where do I moor?' }).waitFor();

  const ann = await chat.signIn('ann');
  const { id: channelId } = await ann.channel('town-square');
  const { id: root_id } = await ann.post(channelId, 'Welcome, @wes');
  await ann.post(channelId, 'Berth 4 is free', { root_id });
  await page.goBack();
  await page.getByText('Threads', { exact: true }).tap();
  await page.getByText('Welcome, @wes').last().tap();
  await page.getByText('Berth 4 is free').waitFor();
  await page.goBack();
  await page.goBack();

  await page.getByText('Find channels...').tap();
  await page.getByRole('searchbox').fill('zzz');
  await page.getByText('No matches found for “zzz”').waitFor();
  await page.goBack();
  await page.getByTestId('tab_bar.search.tab').tap();
  await page.getByRole('searchbox').fill('yyy');
  await page.keyboard.press('Enter');
  await page.getByText('No matches found for “yyy”').waitFor();

  await page.reload();
  await page.getByText('Town Square').first().waitFor();
});
