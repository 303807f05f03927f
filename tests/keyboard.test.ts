/*
 * Takes bob through the app in a wide window with keys alone, after ann has posted a picture
 * through the API. goTo presses Tab until an element has the focus, whereas getsFocus presses
 * nothing and waits for the app to move the focus there by itself. Each step starts from where the
 * last one left the focus, so their order matters.
 */
import { seedFile } from '@server/seed/files';
import { TestServer } from '@server/testing/test_server';
import type { Locator, Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { PRESS_PAUSE_MS } from '@/hooks/double_tap';
import type { ApiFileUpload } from '@/types/file';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
let app: HostedApp;
let page: Page;

beforeEach(async () => {
  app = await HostedApp.start([chat.url], { device: 'clockAhead' });
  page = app.page;
  await page.setViewportSize({ width: 1024, height: 768 });
});
afterEach(() => app.close());

const MOST_STEPS = 60;
const field = (name: string) => page.getByRole('textbox', { name });
const button = (name: string) => page.getByRole('button', { name, exact: true });
const press = (key: string) => page.keyboard.press(key);
const hasFocus = (target: Locator) => target.evaluate((element) => element === document.activeElement);
const getsFocus = (target: Locator) => expect.poll(() => hasFocus(target)).toBe(true);

/** Goes through the page by Tab, or backwards by Shift+Tab, as somebody without a mouse has to. */
async function goTo(target: Locator, key: 'Tab' | 'Shift+Tab' = 'Tab') {
  await target.waitFor();
  // Nothing is pressed if the target has the focus already. After 60 presses that don't reach it,
  // the test fails.
  for (let steps = 0; !(await hasFocus(target)); steps++) {
    expect(steps, `steps to ${target}`).toBeLessThan(MOST_STEPS);
    await press(key);
  }
}

/** Holds Enter, as a finger holds what has a menu. */
async function choose(option: string) {
  await page.keyboard.down('Enter');
  // A second down without an up in between is sent as a repeat, as from a held key. It goes to
  // whatever has the focus, so the post must have it before the call.
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await goTo(page.getByTestId('post_options.screen').getByRole('button', { name: option, exact: true }));
  await press('Enter');
}

test('by keyboard alone one signs in, mentions, edits, reacts, and looks at a picture', async () => {
  const ann = await chat.signIn('ann');
  const { id } = await ann.channel('boats');
  const form = new FormData();
  form.set('channel_id', id);
  form.set('files', new File([new Uint8Array(seedFile('sunset.png').content)], 'sunset.png', { type: 'image/png' }));
  const { file_infos } = await ann.ask<ApiFileUpload>('POST', '/files', form);
  // The picture has to be uploaded first, since the post refers to it by id.
  await ann.post(id, 'Our evening', { file_ids: file_infos.flatMap((file) => file.id ?? []) });

  await page.goto(app.origin);
  for (const [name, text] of [
    ['Enter Server URL', chat.url],
    ['Display Name', 'Harbour'],
  ] as const) {
    await goTo(field(name));
    await page.keyboard.type(text);
  }
  await goTo(button('Connect'));
  await press('Enter');
  for (const [name, text] of [
    ['Email or Username', 'bob'],
    ['Password', 'sesame'],
  ] as const) {
    await goTo(field(name));
    await page.keyboard.type(text);
  }
  await press('Enter');
  await page.getByRole('alert').waitFor();
  await getsFocus(field('Password'));
  // Selects the wrong password, so that typing replaces it rather than adding to it.
  await press('Control+a');
  await page.keyboard.type('secret');
  await press('Enter');

  await goTo(page.getByRole('button', { name: /^Events/ }));
  await goTo(page.getByRole('button', { name: /^Threads/ }), 'Shift+Tab');
  await press('Enter');
  await getsFocus(page.getByRole('group', { name: 'Threads' }));
  await goTo(button('Account'));
  await press('Enter');
  await press('Control+k');
  await getsFocus(page.getByTestId('find_channels.search_bar.search.input'));
  await page.keyboard.type('Boats');
  // The channel has to be in the list before the arrow is pressed, or there would be nothing to
  // move to.
  await page
    .getByTestId('find_channels.filtered_list')
    .getByRole('button', { name: /^Boats/ })
    .waitFor();
  await press('ArrowDown');
  await press('Enter');
  // While the search field still had the focus, the space would go into its text.
  await expect.poll(() => hasFocus(page.getByRole('searchbox'))).toBe(false);
  await press(' '); // typed ahead, it mustn't press the tab that had the focus
  await getsFocus(field('Write to Boats'));
  await page.keyboard.type('Ahoy @an');
  await page.getByTestId('autocomplete').getByRole('button', { name: 'ann' }).waitFor();
  await press('ArrowDown');
  await press('Enter');
  await page.keyboard.type('and all');
  await press('Enter');
  const post = page.getByRole('article', { name: 'bob' }).filter({ hasText: 'Ahoy @ann and all' });
  await goTo(post, 'Shift+Tab');

  await choose('Edit');
  await getsFocus(field('Edit the post...'));
  await press('End');
  await page.keyboard.type(' others');
  await goTo(button('Save'), 'Shift+Tab');
  await press('Enter');
  await page.getByText('and all others').waitFor();
  await getsFocus(post);
  await page.waitForTimeout(PRESS_PAUSE_MS); // or the second long press would count as a double tap
  await choose(':eyes:');
  await button(':eyes: 1').waitFor();

  await getsFocus(post);
  // A short press opens the thread, where the held key in choose opens the menu.
  await press('Enter');
  await getsFocus(field('Reply to this thread...'));
  await press('Escape');
  await getsFocus(post);
  await goTo(button('sunset.png'), 'Shift+Tab');
  await press('Enter');
  const gallery = page.getByRole('dialog').filter({ has: page.getByRole('heading', { name: '1 of 1' }) });
  await getsFocus(gallery);
  await press('Escape');
  await getsFocus(button('sunset.png'));
  await ann.post(id, 'Fair winds');
  // The whole text is compared, so the log must hold this one message and nothing of what bob
  // wrote himself.
  await expect.poll(() => page.getByRole('log').first().textContent()).toBe('ann: Fair winds\n');
});
