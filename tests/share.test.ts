import { TestServer } from '@server/testing/test_server';
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
const other = new TestServer();
let app: HostedApp;
let page: Page;

beforeEach(async () => {
  app = await HostedApp.start([chat.url, other.url], { device: 'narrowWindow' });
  page = app.page;
});
afterEach(() => app.close());

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const message = () => page.getByRole('textbox', { name: 'Enter a message (optional)' });
const heading = (name: string) => page.getByRole('heading', { name });

async function signIn() {
  await app.signIn(chat.url, 'bob');
  await page.getByText('Town Square').first().waitFor();
}

async function pickChannel(name: string) {
  await button(/^Channel/).tap();
  await page.getByRole('searchbox').fill(name);
  await heading('Recent').waitFor({ state: 'detached' });
  await button(new RegExp(`^${name}`)).tap();
  await heading('Select channel').waitFor({ state: 'detached' });
}

/** The number of files and the posts that were sent since the last call. */
async function sent() {
  const all: { method: string; path: string; body: Record<string, unknown> }[] = await (
    await chat.control('requests')
  ).json();
  const to = (end: string) => all.filter(({ method, path }) => method === 'POST' && path.endsWith(end));
  return { files: to('/files').length, posts: to('/v4/posts').map(({ body }) => body) };
}

const fail = (path: string, trouble: object) => chat.control('fault', { method: 'POST', path, times: 1, ...trouble });

test('a share outlives a reload and failures, and arrives once', async () => {
  await signIn();
  await app.share('http://127.0.0.1:1/unreadable Abandoned', 'old.txt');
  await page.getByText('http://127.0.0.1:1/unreadable').waitFor();
  await app.share(`${chat.url}/ some words`, 'ü.txt', 'b.txt', 'c.txt');
  await page.getByText('3 attachments').waitFor();
  await page.getByTestId('share.link_preview').waitFor();
  expect(await message().inputValue()).toBe(' some words');
  await button('Remove c.txt').tap();
  await pickChannel('Showroom');
  await message().fill('First words');
  const edits = () => page.evaluate(async () => (await caches.match('/shared/notes/edits'))?.text());
  await expect.poll(edits, { timeout: 30_000 }).toContain('First words');
  await page.reload();
  await page.getByText('2 attachments').waitFor();
  expect(await message().inputValue()).toBe('First words');

  await button(/^Server/).tap();
  await button('Back').tap();
  await button(/^Channel Showroom/).waitFor();

  await fail('/files$', { status: 413, body: { message: 'Too heavy' } });
  await button('Send').tap();
  await page.getByText('Reason: Too heavy').waitFor();
  expect(await sent()).toEqual({ files: 2, posts: [] });

  await fail('/v4/posts$', { drop: true });
  await message().fill('Last words');
  await button('Send').tap();
  await page.getByText('Reason: The server can’t be reached.').waitFor();
  const lost = await sent();
  expect(lost).toMatchObject({ files: 1, posts: [{ message: `Last words\n\n${chat.url}/` }] });

  await button('Send').tap();
  await page.waitForURL(`${app.origin}/`);
  await page.getByText('Showroom', { exact: true }).first().tap();
  expect(await sent()).toEqual({ files: 0, posts: lost.posts });
  await page.getByText('ü.txt').waitFor();
  await page.getByText('Last words').first().waitFor();
  expect(await page.getByText('Last words').count()).toBe(1);
  expect(await page.evaluate(() => caches.has('shared'))).toBe(false);
});

test('a locked server shows nothing until its owner is there, and a session that ends leaves the share on screen', async () => {
  const devices = await app.context.newCDPSession(page);
  await devices.send('WebAuthn.enable');
  await devices.send('WebAuthn.addVirtualAuthenticator', {
    options: { protocol: 'ctap2', transport: 'internal', hasUserVerification: true, isUserVerified: true },
  });
  await page.addInitScript(() => {
    for (const method of ['create', 'get'] as const) {
      const ask = navigator.credentials[method].bind(navigator.credentials);
      navigator.credentials[method] = async (options?: object) => (sessionStorage.isStranger ? null : ask(options));
    }
  });
  await chat.control('config', { MobileEnableBiometrics: 'true' });
  await signIn();

  await page.evaluate(() => sessionStorage.setItem('isStranger', 'true'));
  await app.share('Secret');
  await page.getByText('Biometric or Passcode authentication failed.').waitFor();
  await button('Back').tap();
  await button('Server').waitFor();
  expect(await button(/^Channel/).count()).toBe(0);
  expect(await button('Send').isDisabled()).toBe(true);

  await page.evaluate(() => sessionStorage.removeItem('isStranger'));
  await heading('Select server').waitFor({ state: 'detached' });
  await button('Server').tap();
  await button(/^Harbour/).tap();
  await heading('Select server').waitFor({ state: 'detached' });
  await pickChannel('Showroom');

  await fail('/v4/posts$', {
    status: 401,
    body: { id: 'api.context.session_expired.app_error', message: 'Expired' },
  });
  await button('Send').tap();
  await heading('Not connected to any servers').waitFor();
  expect(await page.evaluate(() => caches.has('shared'))).toBe(true);
  await page.evaluate(() => history.back());
  await page.getByRole('textbox', { name: 'Email or Username' }).waitFor(); // the login of the same server
  expect(await page.evaluate(() => caches.has('shared'))).toBe(false);
});

test('another server brings its own limits and channel, and the message stays', async () => {
  await other.control('config', { MaxFileSize: '3' });
  await signIn();
  await app.addServer(other.url, 'Pier', 'ann');
  await page.getByText('Pier', { exact: true }).waitFor();
  await page.getByText('Town Square').first().waitFor();

  await app.share('', 'a.txt');
  await page.getByText('File must be less than 3 B').waitFor();
  await pickChannel('Showroom');
  await message().fill('For the harbour');
  expect(await button('Send').isDisabled()).toBe(true);

  await button('Server Pier').tap();
  await button(/^Harbour/).tap();
  await heading('Select server').waitFor({ state: 'detached' });
  await button(/^Channel/).waitFor();
  expect(await button(/^Channel Showroom/).count()).toBe(0);
  await pickChannel('Boats');
  await button('Send').tap();
  await page.waitForURL(`${app.origin}/`);
  expect(await sent()).toMatchObject({ files: 1, posts: [{ message: 'For the harbour' }] });
});
