// One bad moment of the line, or of what stands in front of the host, keeps nobody out.
import { readdirSync, truncateSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { TestServer } from '@server/testing/test_server';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { ICON_FONT } from '@/utils/theme/icon_font';
import { HostedApp } from './hosted_app';
import { buildNewVersion } from './new_version';

const chat = new TestServer();
let app: HostedApp;

beforeAll(async () => {
  app = await HostedApp.start([chat.url]);
});
afterAll(() => app.close());

const showsHome = () => app.page.getByText('Town Square').first().waitFor();

/** Each test begins on a device that has a session, but none of the app's files. */
beforeEach(async () => {
  await app.openParts();
  await app.page.evaluate(async (url) => {
    const { client } = await parts.getOrCreateAPIClient(url);
    await new parts.Client(client).login('ann', 'secret');
  }, chat.url);
  await app.page.goto(`${app.origin}/managed`); // a page without code, which would ask for files
  await app.forgetFiles();
});
afterEach(() => app.line.mend());

test('whatever comes in place of some files, in the end all are stored, and right', async () => {
  const { page } = app;
  const harms = { FindChannels: 'page', EditPost: 'refusal', Invite: 'silence', Gallery: 'half' } as const;
  for (const [name, harm] of Object.entries(harms)) app.line.harm(new RegExp(`/${name}`), harm, 2);
  await app.page.goto(app.origin);
  await showsHome();
  await wait(1000);
  const endGap = app.line.harm(/^\/assets/, 'silence', 99);
  await wait(1000);
  endGap();
  await app.storesFiles();
  const typeOfSearch = await page.evaluate(async () => {
    const [name = ''] = await caches.keys();
    const cache = await caches.open(name);
    const search = (await cache.keys()).find(({ url }) => url.includes('/FindChannels'));
    return search && (await cache.match(search))?.headers.get('content-type');
  });
  expect(typeOfSearch).toBe('text/javascript');
  await app.stopHost();
  await app.page.reload();
  await showsHome();
  await app.startHost();
});

test('a start gets through though each file of its code, styles and fonts is lost once', async () => {
  const html = await (await fetch(app.origin)).text();
  const first = html.match(/[\w-]+\.js/g) ?? [];
  app.line.harm(new RegExp(`^/assets/(?!${first.join('|')})`), 'refusal');
  await app.page.goto(app.origin);
  await showsHome();
  await app.page.getByText('Town Square').first().tap();
  const composer = app.page.getByRole('textbox', { name: 'Write to Town Square' });
  await composer.fill('All hands on deck');
  await app.page.getByTestId('channel.post_draft.send_action.send.button').tap();
  const bob = await chat.signIn('bob');
  const { id } = await bob.channel('town-square');
  await expect
    .poll(async () => JSON.stringify(await bob.ask('GET', `/channels/${id}/posts`)))
    .toContain('All hands on deck');
  const fonts = () =>
    app.page.evaluate(() => Array.from(document.fonts, ({ family, status }) => `${family} ${status}`));
  await expect.poll(fonts).toContain(`${ICON_FONT} loaded`);
});

test('“Retry” opens the app, with the server that the host proposes, though the browser keeps what has come in place', async () => {
  const { page, line, managed, origin } = app;
  await app.forgetVisits();
  line.harm(/^\/assets\/(index|react)/, 'page');
  line.harm(/^\/assets\/start/, 'cut');
  line.harm(/^\/managed/, 'page');
  managed.serverUrl = chat.url;
  await page.goto(origin);
  await page.locator('#stuck a').tap();
  const field = page.getByRole('textbox', { name: 'Enter Server URL' });
  await expect.poll(() => field.inputValue()).toBe(chat.url);
  delete managed.serverUrl;
});

test('code that comes foreign or cut short in a first visit counts as not loaded, until it is right', async () => {
  const { page, line, origin } = app;
  await app.forgetVisits();
  const harms = {
    login: 'page',
    login_home: 'cut',
    home: 'page',
    emoji: 'cut',
    channel: 'cut',
    'sqlite.worker': 'page',
  } as const;
  for (const [name, harm] of Object.entries(harms)) line.harm(new RegExp(`^/assets/${name}-`), harm, 2);
  await page.goto(origin);
  await app.connect(chat.url, 'Harbour', 'ann');
  await page.getByText('Town Square').first().tap();
  await page.getByRole('textbox', { name: 'Write to Town Square' }).waitFor();
});

test('files of the app that the browser can’t read any more come from the host, and are stored anew', async () => {
  await app.page.goto(app.origin);
  await app.storesFiles();
  await app.context.close();
  const place = join(app.folder, 'profile/Default/Service Worker/CacheStorage');
  const indexes = readdirSync(place, { recursive: true, encoding: 'utf8' }).filter((file) =>
    /\/(the-real-)?index$/.test(file),
  );
  for (const file of indexes) truncateSync(join(place, file), 10);
  await app.openBrowser();
  await app.page.goto(app.origin);
  await showsHome();
  await app.storesFiles();
});

test('a device on which an earlier version has stored a foreign page as its code starts with the next release', async () => {
  const { page } = app;
  await page.goto(app.origin);
  await app.storesFiles();
  app.line.harm(/^\/assets/, 'page');
  await page.evaluate(async () => {
    const [name = ''] = await caches.keys();
    const cache = await caches.open(name);
    const code = document.querySelector('script[src]')?.getAttribute('src') ?? '';
    await cache.delete(code);
    await cache.put(code, await fetch(code, { cache: 'reload' }));
  });
  app.line.mend();
  await app.stopHost();
  await app.startHost(await buildNewVersion(app.folder), 'build/test');
  const titleAfterRetry = async () => {
    await page.reload();
    await wait(2000);
    return page.title();
  };
  await expect.poll(titleAfterRetry, { timeout: 240_000 }).toBe('New Tavelune');
  await showsHome();
});
