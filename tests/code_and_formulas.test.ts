/*
 * Posts a Rust block and a LaTeX block through a test server and reads them as bob in a browser.
 * The page is then loaded a second time with its host stopped, and the colours, formula and fonts
 * are checked on that second load. The last check reads the build folder instead of the page.
 */
import { readdirSync } from 'node:fs';
import { TestServer } from '@server/testing/test_server';
import { expect, onTestFinished, test } from 'vitest';
import { HostedApp } from './hosted_app';

const chat = new TestServer();

/**
 * String.raw keeps the backslashes, since a plain string would turn `\b`, `\f` and `\v` into
 * control characters. The brackets need no partners, because `\Bigg` and `\bigg` only set a size.
 */
const MESSAGE = [
  '```rust',
  'fn main() {}',
  '```',
  '```latex',
  String.raw`\Bigg[\bigg(\frac{top}{x}\vec{v}`,
  '```',
].join('\n');

test('code has its colours and a formula its shape and fonts, under the page’s policy and offline', async () => {
  const app = await HostedApp.start([chat.url], { device: 'largeText' });
  onTestFinished(() => app.close());
  const { page } = app;
  const field = (name: string) => page.getByRole('textbox', { name, exact: true });
  const button = (name: string) => page.getByRole('button', { name, exact: true });

  const bob = await chat.signIn('bob');
  await bob.post((await bob.channel('boats')).id, MESSAGE);
  await page.goto(app.origin);
  await field('Enter Server URL').fill(chat.url);
  await button('Connect').tap();
  await field('Email or Username').fill('bob');
  await field('Password').fill('secret');
  await button('Log In').tap();
  await page.getByText('Boats', { exact: true }).tap();
  await button('Rust Code').waitFor();

  await page.goto('about:blank'); // closes the page's websocket, or the host wouldn't stop
  await app.stopHost();
  // Empties the HTTP cache, so that a leftover response can't stand in for what the page has
  // stored for offline use.
  await (await app.context.newCDPSession(page)).send('Network.clearBrowserCache');
  await page.goto(app.origin); // opens the channel again
  await button('Rust Code').waitFor();
  const keyword = button('Rust Code').getByText('fn', { exact: true });
  await expect.poll(() => keyword.evaluate((word) => getComputedStyle(word).color)).toBe('rgb(215, 58, 73)');

  await button('LaTeX Code').tap();
  const letter = (text: string) => page.locator('.katex-html').last().getByText(text, { exact: true }).boundingBox();
  // y grows downwards, so the denominator x must lie more than 15 pixels below the t of "top".
  // While neither has a box, the difference is 0 and the poll goes on.
  await expect.poll(async () => ((await letter('x'))?.y ?? 0) - ((await letter('t'))?.y ?? 0)).toBeGreaterThan(15);
  expect((await page.locator('.katex-html svg').last().boundingBox())?.width).toBeGreaterThan(5);
  const fonts = () => page.evaluate(() => [...document.fonts].map(({ family, status }) => `${family} ${status}`));
  // A font face is loaded once some text needs it: the letters use KaTeX_Math and the `\bigg`
  // bracket KaTeX_Size3.
  await expect.poll(fonts).toEqual(expect.arrayContaining(['KaTeX_Math loaded', 'KaTeX_Size3 loaded']));
  expect(readdirSync('build/test/assets').filter((file) => /^KaTeX.*\.(woff|ttf)$/.test(file))).toEqual([]);
});
