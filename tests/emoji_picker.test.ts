/*
 * Checks the emoji picker against a test chat server, in a dark window. Each test gets an app of
 * its own, while the chat server is one for the whole file. Bob is signed in twice: over the
 * server's API, to prepare a post and to read his preferences, and in the app, where the tapping
 * is done.
 */
import { TestServer } from '@server/testing/test_server';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';

const chat = new TestServer();
let app: HostedApp;

beforeEach(async () => {
  app = await HostedApp.start([chat.url], { device: 'dark' });
});
afterEach(() => app.close());

const button = (name: string) => app.page.getByRole('button', { name, exact: true });

test('the picker tells of skin tones once; the chosen one goes into reactions and to the server', async () => {
  const { page } = app;
  const bob = await chat.signIn('bob');
  const { id } = await bob.post((await bob.channel('boats')).id, 'Cast off at nine');
  await bob.ask('POST', '/reactions', { user_id: bob.id, post_id: id, emoji_name: 'anchor' });
  await app.signIn(chat.url, 'bob');
  await page.getByText('Boats', { exact: true }).tap();
  // XPath's `following` axis goes by document order, so this is the first such button after the
  // anchor's, not one of an earlier post.
  const addReaction = button(':anchor: 1').locator('xpath=following::*[@aria-label="Add Reaction"][1]');
  const tooltip = page.getByText('Choose your default skin tone');

  await addReaction.tap();
  await tooltip.waitFor();
  await page
    .getByRole('dialog', { name: 'Choose your default skin tone' })
    .getByRole('button', { name: 'Close' })
    .tap();
  await tooltip.waitFor({ state: 'detached' });
  await button('Default Skin Tone').tap();
  await page.getByRole('radio', { name: 'light skin tone', exact: true }).tap();
  await page.getByPlaceholder('Search').fill('+1');
  await button(':+1_light_skin_tone:').tap();
  await button(':+1_light_skin_tone: 1').waitFor();
  await expect
    .poll(() => bob.ask('GET', '/users/me/preferences'))
    .toContainEqual({ user_id: bob.id, category: 'emoji', name: 'emoji_skintone', value: '1F3FB' });

  // If the tooltip came again, it would take this press for itself.
  await addReaction.tap();
  await button('Default Skin Tone').tap();
  await page.getByRole('radio', { name: 'dark skin tone', exact: true }).tap();
  await button(':+1_light_skin_tone:').tap(); // it stands among the emojis used before
  // The same emoji a second time takes bob's reaction back, though the default tone is dark by
  // now.
  await button(':+1_light_skin_tone: 1').waitFor({ state: 'detached' });
});
