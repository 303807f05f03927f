/*
 * Checks that the message field stays usable when a keyboard covers part of the window or the
 * window changes its size. `cover` plays the keyboard by changing what the page reads as its
 * visible height, while `setViewportSize` plays turning and folding. The layout settles some time
 * after either, so the tests poll for positions and counts. Each test starts with a new app signed
 * in as bob, on a chat server that the file shares.
 */
import { PlainCaller } from '@server/testing/plain_caller';
import { TestServer } from '@server/testing/test_server';
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
let app: HostedApp;

beforeEach(async () => {
  app = await HostedApp.start([chat.url], { device: 'dark' });
  await app.signIn(chat.url, 'bob');
});
afterEach(() => app.close());

/** What a phone does when a keyboard of this height opens or closes: it lies over the page, whose size stays. */
const cover = (page: Page, height: number) =>
  page.evaluate((covered) => {
    const visible = window.visualViewport;
    if (!visible) return;
    // The value is fixed when this runs: 360 high with 200 covered gives 160. It doesn't follow a
    // later change of the window, so `cover` has to be called again. `configurable` is what allows
    // that second definition.
    Object.defineProperty(visible, 'height', { configurable: true, value: window.innerHeight - covered });
    // Defining a property fires no event, so the page would not learn of the new height without
    // this one.
    visible.dispatchEvent(new Event('resize'));
  }, height);

test('whoever holds the phone sideways sees what they write above the keyboard, and can send it', async () => {
  const { page } = app;
  await page.getByText('Boats', { exact: true }).first().tap();
  const field = page.getByRole('textbox', { name: 'Write to Boats' });
  const bookmark = page.getByText('Tides', { exact: true });
  // Waits for the bookmark to be there first, or its absence later would prove nothing.
  await bookmark.waitFor();
  await page.setViewportSize({ width: 800, height: 360 });
  await field.tap();
  await page.keyboard.insertText('One\nTwo\nThree\nFour');
  // The field has grown once a frame is drawn. The keyboard then makes it lower again.
  await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn))));
  await cover(page, 200);
  await bookmark.waitFor({ state: 'detached' });

  const send = page.getByRole('button', { name: 'Send message' });
  const bottomOf = (target: typeof send) => target.evaluate((element) => element.getBoundingClientRect().bottom);
  // The keyboard leaves 360 - 200 = 160 pixels, and the button has to end within them.
  await expect.poll(() => bottomOf(send)).toBeLessThanOrEqual(160);
  // The last line is where one writes.
  const hidden = () => field.evaluate((box) => Math.round(box.scrollHeight - box.scrollTop - box.clientHeight));
  // Nothing is left below the visible part, so the field is scrolled to its end.
  await expect.poll(hidden).toBe(0);
  await send.tap();
  await page.getByRole('article').filter({ hasText: 'Four' }).waitFor({ state: 'attached' });
  await cover(page, 0);
  await bookmark.waitFor();

  const ann = await PlainCaller.connect(chat.url, 'ann', 'boats');
  await ann.join();
  // Ann's call adds a button to join it, so there is one more thing that takes room beside the
  // field.
  await page.getByRole('button', { name: 'Join', exact: true }).waitFor();
  await page.setViewportSize({ width: 1024, height: 600 });
  await expect.poll(() => field.count()).toBe(1);
  await cover(page, 340);
  // The keyboard covers the tabs, and no strip stays free above it.
  await expect.poll(() => bottomOf(page.getByTestId('Home').getByTestId('channel.post_draft'))).toBe(260);
  // The window is now 600 high with 340 covered, which leaves 260.
  await expect.poll(() => bottomOf(send)).toBeLessThanOrEqual(260);
  await ann.client.disconnect();
});

test('on an iPad, the newest message stays right above the composer when the keyboard opens', async () => {
  const { page } = app;
  await page.addInitScript(() => Object.defineProperty(navigator, 'userAgent', { value: 'iPad' }));
  await page.setViewportSize({ width: 1024, height: 768 });
  // The init script takes effect with a new load, so the app sees the iPad's name from here on.
  await page.reload();
  await page.getByText('Boats', { exact: true }).first().tap();
  const field = page.getByRole('textbox', { name: 'Write to Boats' });
  const newest = page.getByRole('article').last();
  const fieldTop = () => field.evaluate((element) => element.getBoundingClientRect().top);
  const gap = async () => (await fieldTop()) - (await newest.evaluate((post) => post.getBoundingClientRect().bottom));
  await field.tap();
  // Measured after the tap, so that whatever the focus moves is already part of the comparison.
  const before = { gap: await gap(), top: await fieldTop() };
  await cover(page, 300);
  // Must come before the check of the gap, which would pass at once on a layout that hasn't moved
  // yet.
  await expect.poll(fieldTop).toBeLessThan(before.top);
  await expect.poll(gap).toBe(before.gap);
});

test('whoever folds or unfolds the device goes on typing where the caret was, also after a look at a thread or a sheet', async () => {
  const { page } = app;
  await page.getByText('Boats', { exact: true }).first().tap();
  const field = page.getByRole('textbox', { name: 'Write to Boats' });
  await field.tap();
  await page.keyboard.type('Cast of');
  // Selects the last of seven characters, from 6 to 7. A lost selection would show at the end:
  // typing "ff" over the "f" gives "Cast off".
  await page.keyboard.press('Shift+ArrowLeft');
  /** What is selected, once another field has taken over. */
  const selection = () =>
    page.evaluate(() => {
      const field = document.activeElement;
      // The marked field is the one from before the resize. It doesn't count, so the poll ends
      // when a new field has the focus.
      if (!(field instanceof HTMLTextAreaElement) || field.dataset.former) return undefined;
      return [field.selectionStart, field.selectionEnd];
    });
  // Goes to the wide layout and back to the narrow one, each time with the present field marked as
  // the former.
  for (const width of [717, 360]) {
    await field.evaluate((former) => former.setAttribute('data-former', 'true'));
    await page.setViewportSize({ width, height: 820 });
    await expect.poll(selection).toEqual([6, 7]);
    await expect.poll(() => field.count()).toBe(1);
  }
  await page.keyboard.type('ff');
  await expect.poll(() => field.inputValue()).toBe('Cast off');

  const isBesideList = (box: HTMLElement | SVGElement) => box.getBoundingClientRect().left > 300;
  for (const [opener, back] of [
    [page.getByText('2 replies').last(), page.getByRole('button', { name: 'Back' }).last()],
    [page.getByRole('button', { name: 'Message priority' }), page.getByRole('button', { name: 'Cancel' })],
  ] as const) {
    await page.setViewportSize({ width: 360, height: 820 });
    await opener.tap();
    await back.waitFor();
    await page.setViewportSize({ width: 717, height: 820 });
    await back.tap();
    // `last` lets the position be read while two fields exist for a moment. The poll ends when one
    // is left, beside the list.
    await expect.poll(async () => [await field.count(), await field.last().evaluate(isBesideList)]).toEqual([1, true]);
  }
  expect(await field.inputValue()).toBe('Cast off');
});
