/*
 * Drives the gallery by touch in a browser, as bob in the channel Showroom. Each test gets an app
 * of its own, while both share one chat server, on which new posts and faults are set up directly.
 * findThumbnail brings the message with five pictures into sight, a tap opens the gallery there,
 * and swipe then turns its pages or pulls it shut.
 */
import { readFileSync } from 'node:fs';
import { seedFile } from '@server/seed/files';
import { TestServer } from '@server/testing/test_server';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
let app: HostedApp;

beforeEach(async () => {
  app = await HostedApp.start([chat.url], { device: 'reducedMotion' });
  await app.signIn(chat.url, 'bob');
  await app.page.getByText('Showroom', { exact: true }).tap();
});
afterEach(() => app.close());

const says = (text: string) => app.page.getByText(text, { exact: true }).waitFor();
const pressDownload = () => app.page.getByTestId('gallery.footer').getByRole('button', { name: 'Download' }).tap();
const shown = (name: string) => app.page.getByTestId('gallery.pager').getByRole('img', { name });

/** Finds a picture of the message that has five. */
async function findThumbnail(name: string) {
  const { page } = app;
  const files = page.getByTestId('files').filter({ hasText: '+1' });
  await says('And this one has reactions.');
  // The wheel turns whatever lies under the mouse, so that has to be over the list first.
  await page.mouse.move(200, 400);
  // evaluateAll also runs when nothing matches, and gives false then; evaluate would wait for an
  // element that only scrolling can bring.
  const scrollThere = () =>
    files.evaluateAll(([element]) => {
      element?.scrollIntoView({ block: 'center' });
      return element !== undefined;
    });
  // One step finds it and scrolls there: rows that are drawn ahead of a fling may go again.
  while (!(await scrollThere())) await page.mouse.wheel(0, -400);
  return files.getByRole('button', { name });
}

async function swipe(from: [x: number, y: number], to: [x: number, y: number]) {
  const { mouse } = app.page;
  await app.page.getByTestId('gallery.pager').hover(); // waits until the gallery has grown
  await mouse.move(...from);
  await mouse.down();
  await mouse.move(...to, { steps: 6 });
  await mouse.up();
}
/**
 * 290 pixels to the left bring the next picture.
 */
const turnPage = () => swipe([340, 400], [50, 400]);

test('the gallery opens on the tapped picture, pages and closes; the list stays, though messages have come', async () => {
  const { page } = app;
  const thumbnail = await findThumbnail('sunset.png');
  await thumbnail.tap();
  await says('4 of 5');
  await says('Shared in ~Showroom');
  const place = await thumbnail.boundingBox();
  await turnPage();
  await says('5 of 5');
  await expect.poll(() => shown('dawn.png').boundingBox()).toMatchObject({ x: 0, width: 390 });

  const ann = await chat.signIn('ann');
  const { id } = await ann.channel('showroom');
  for (const message of ['Cast off', 'at nine']) await ann.post(id, message);
  await page.waitForTimeout(1000); // the list is frozen, so it shows no sign of them to wait for
  await page.goBack();
  await page.getByTestId('gallery.backdrop').waitFor({ state: 'detached' });
  // Precision -1 allows a difference of less than 5 pixels (10 / 2). Without an earlier place NaN
  // is expected, which nothing comes close to, so the check fails.
  await expect.poll(async () => (await thumbnail.boundingBox())?.y).toBeCloseTo(place?.y ?? Number.NaN, -1);

  // Without opacityProperty, a picture with opacity 0 would still count as visible.
  const isPictureSeen = () =>
    thumbnail
      .locator('img')
      .last()
      .evaluate((image) => image.checkVisibility({ opacityProperty: true }));
  await thumbnail.tap();
  await says('4 of 5');
  expect(await isPictureSeen()).toBe(false);
  await swipe([200, 300], [200, 600]);
  await page.getByTestId('gallery.backdrop').waitFor({ state: 'detached' });
  expect(await isPictureSeen()).toBe(true);
});

test('a cut download can be tried again; it keeps to its picture, which then opens and is saved offline', async () => {
  const { page, context } = app;
  const download = async (meanwhile?: () => Promise<void>) => {
    // Waiting for the download begins before the tap, or its event could be missed. What is to
    // happen meanwhile starts right after the tap.
    const [file] = await Promise.all([page.waitForEvent('download'), pressDownload().then(meanwhile)]);
    await says('Image saved');
    return [file.suggestedFilename(), readFileSync(await file.path()).equals(seedFile('boats.png').content)];
  };
  await (await findThumbnail('boats.png')).tap();
  await says('1 of 5');
  // The id must end the path: /files/abc matches, /files/abc/preview doesn't.
  const fault = { method: 'GET', path: '/files/\\w+$' };
  await chat.control('fault', { ...fault, body: 'half of a picture', drop: true, times: 99 });
  await pressDownload();
  await says('Unable to download the file. Try again later');
  await chat.control('calm');
  // The delay of a second leaves time to turn the page before the file comes: the gallery then
  // shows 2 of 5, but boats.png, the first, has to be saved.
  await chat.control('fault', { ...fault, delay: 1000 });
  expect(await download(turnPage)).toEqual(['boats.png', true]);
  await says('2 of 5');

  await context.setOffline(true);
  await page.reload();
  await (await findThumbnail('boats.png')).tap();
  await expect.poll(() => shown('boats.png').evaluate((image) => image.style.opacity)).toBe('1');
  // boats.png was downloaded, so offline it comes from elsewhere than the relay; pier.png wasn't
  // and keeps its relay address.
  expect(await shown('boats.png').getAttribute('src')).not.toContain('/relay/');
  expect(await shown('pier.png').getAttribute('src')).toContain('/relay/');
  expect(await download()).toEqual(['boats.png', true]);
});
