/*
 * Plays a working day in which ann and bob, in separate browsers, share one server, and then asks
 * the server what was kept. The steps share both screens and the channel Regatta, so one begins
 * where the former left each person. What one of them does is often awaited on the other's screen,
 * which proves that it arrived. Barriers are looked for after each step and on many screens in
 * between.
 */
import { seedFile } from '@server/seed/files';
import { PlainClient } from '@server/testing/plain_client';
import { expect, test } from 'vitest';
import type { ApiPost } from '@/types/post';
import { Person } from './day/person';
import { startApp } from './day/started_app';

interface Colleagues {
  /** On a tablet, in a dark theme. */
  ann: Person;
  /** On a phone. */
  bob: Person;
}

/**
 * For polls that wait on loading or on the service worker, which can outlast the default time.
 */
const PATIENT = { timeout: 60_000 };

test('a day’s work of two people, with nothing lost or doubled, on screens that everybody can use', async () => {
  const { origin, chatUrl } = await startApp();
  const [ann, bob] = await Promise.all([
    Person.signIn(origin, 'ann', { device: 'dark', viewport: { width: 1100, height: 800 } }),
    Person.signIn(origin, 'bob', { device: 'moreContrast' }),
  ]);
  // The order matters. For example, findAgain looks for a post that talk has saved and for one
  // that loseTheNetwork has sent, and logOut leaves both at the form for the server's address.
  const steps = [makeChannel, talk, showPicture, loseTheNetwork, call, findAgain, setStatusAndTheme, logOut];
  for (const step of steps) {
    await step({ ann, bob });
    await Promise.all([ann.meetsNoBarrier(), bob.meetsNoBarrier()]);
  }

  const witness = await PlainClient.signIn(chatUrl, 'ann');
  const { id } = await witness.channel('regatta');
  const { posts } = await witness.ask<{ posts: Record<string, ApiPost> }>('GET', `/channels/${id}/posts`);
  // Posts that the system writes, such as those about joining, carry a type; what people write has
  // an empty one.
  const written = Object.values(posts).filter(({ type }) => !type);
  // Comparing the whole sorted list shows a lost message as well as one that was stored twice, for
  // instance by the retry after the network's loss.
  expect(written.map(({ message }) => message).sort()).toEqual([
    'Cast off at nine sharp',
    'I bring the charts',
    'Lost in the fog',
    'Meanwhile ashore',
    'Our fleet',
    'Still here, and back soon',
  ]);
  expect([...ann.troubles, ...bob.troubles]).toEqual([]);
}, 900_000);

async function makeChannel({ ann, bob }: Colleagues) {
  await ann.tapId('channel_list_header.plus.button');
  await ann.tap('Create New Channel');
  await ann.type(/^Name$/, 'Regatta');
  await ann.meetsNoBarrier();
  await ann.press('Create');
  await ann.field('Write to Regatta').waitFor();
  await ann.tap('Add members');
  await ann.type('Search', 'Okafor');
  // `\s` also matches a no-break space between the names, which a plain space in a pattern
  // wouldn't.
  await ann.tap(/^Bob\sOkafor/);
  await ann.meetsNoBarrier();
  await ann.press('Add Members');
  // Bob does nothing to get here: the channel has to appear in his list because ann added him.
  await bob.sees('Regatta');
  await bob.meetsNoBarrier();
  await bob.tap('Regatta');
}

async function talk({ ann, bob }: Colleagues) {
  await ann.send('Cast off at nine');
  await bob.choose('Cast off at nine', ':eyes:');
  // The count of 1 on ann's screen shows that bob's reaction has reached her.
  await ann.button(':eyes: 1').waitFor();

  await bob.choose('Cast off at nine', 'Reply');
  await bob.field('Reply to this thread').waitFor();
  await bob.send('I bring the charts');
  await bob.meetsNoBarrier();
  await bob.press('Back');
  await ann.sees('1 reply');

  await ann.choose('Cast off at nine', 'Edit');
  // Typing begins with the End key, so the text is appended: "Cast off at nine" becomes "Cast off
  // at nine sharp".
  await ann.type('Edit the post', ' sharp');
  await ann.meetsNoBarrier();
  await ann.press('Save');
  // The pattern is open at its end, so it still matches when something follows the edited words.
  // Bob can find them only once the edit has reached him, and findAgain relies on this saved post.
  await bob.choose(/^Cast off at nine sharp/, 'Save');
}

async function showPicture({ ann, bob }: Colleagues) {
  // The wait starts before the press, since the event could otherwise pass unheard.
  const chooser = bob.page.waitForEvent('filechooser');
  await bob.press('Attach a file');
  await (await chooser).setFiles({ name: 'fleet.png', mimeType: 'image/png', buffer: seedFile('boats.png').content });
  await bob.page.getByTestId('uploads.item.sent').waitFor();
  await bob.meetsNoBarrier();
  await bob.send('Our fleet');

  await ann.press('fleet.png');
  const picture = ann.page.getByTestId('gallery.pager').getByRole('img', { name: 'fleet.png' });
  // naturalWidth stays 0 until the browser has the image's data, so this tells a loaded picture
  // from an empty frame.
  await expect.poll(() => picture.evaluate((img: HTMLImageElement) => img.naturalWidth), PATIENT).toBeGreaterThan(0);
  await ann.meetsNoBarrier();
  await ann.press('Close');
}

async function loseTheNetwork({ ann, bob }: Colleagues) {
  const { page } = bob;
  // The page is reloaded offline below, which works only once index.html is in the cache.
  await expect.poll(() => page.evaluate(async () => Boolean(await caches.match('/index.html'))), PATIENT).toBe(true);
  await page.context().setOffline(true);
  // Sending waits for the post to show in the list, which it must do even though it can't reach
  // the server.
  await bob.send('Lost in the fog');
  await bob.button('Message not sent').waitFor();
  await bob.meetsNoBarrier();
  // This text stays unsent across the reload. The later send adds ", and back soon" to it, so the
  // message "Still here, and back soon" proves that the draft survived.
  await bob.type('Write to Regatta', 'Still here');
  await page.reload();
  await bob.sees('Lost in the fog');
  await ann.send('Meanwhile ashore');

  await page.context().setOffline(false);
  await bob.sees('Meanwhile ashore');
  // The failed post waits for bob to retry it. His draft goes out after that, and ann must see
  // both.
  await bob.press('Message not sent');
  await bob.tap('Try Again');
  await bob.send(', and back soon');
  await ann.sees('Lost in the fog');
  await ann.sees('Still here, and back soon');
}

async function call({ ann, bob }: Colleagues) {
  await bob.press('Channel actions');
  await bob.button('Start Call').waitFor();
  await bob.meetsNoBarrier();
  await bob.press('Start Call');
  await ann.press('Join');
  // The button to unmute shows that ann is in the call, so she is there to notice when bob speaks.
  await ann.button('Unmute').waitFor();
  await bob.press('Unmute');
  await ann.sees(/Okafor\sis\stalking/);
  await Promise.all([ann.meetsNoBarrier(), bob.meetsNoBarrier()]);
  await bob.press('Leave call');
  await bob.confirm('End call for everyone');
  await ann.sees('Call ended');
}

async function findAgain({ bob }: Colleagues) {
  // Leaves the channel first, as the tabs used next belong to the screens outside it.
  await bob.tapId('navigation.header.back');
  await bob.tapId('tab_bar.saved_messages.tab');
  await bob.sees(/^Cast off at nine sharp/);
  await bob.meetsNoBarrier();
  await bob.tapId('tab_bar.search.tab');
  await bob.type('Search', 'ashore');
  await bob.page.keyboard.press('Enter');
  await bob.sees('Meanwhile ashore');
}

async function setStatusAndTheme({ ann, bob }: Colleagues) {
  await bob.tapId('tab_bar.account.tab');
  await bob.tap('Set a custom status');
  await bob.tap('Out for lunch');
  await bob.meetsNoBarrier();
  await bob.press('Done');
  await ann.sees('🍔');

  await bob.tap('Settings');
  await bob.tap('Display');
  await bob.tap('Theme');
  const colour = () => bob.page.locator('meta[name="theme-color"]').getAttribute('content');
  // Taken before the tap, so the test needs to know only that the browser's colour changes and not
  // which colour Onyx brings.
  const before = await colour();
  await bob.sees('Onyx');
  await bob.meetsNoBarrier();
  await bob.tap('Onyx');
  await expect.poll(colour, PATIENT).not.toBe(before);
  await bob.sees('Clock Display');
  await bob.meetsNoBarrier();
  await bob.press('Back');
  await bob.press('Close');
}

async function logOut({ ann, bob }: Colleagues) {
  for (const person of [ann, bob]) {
    await person.tapId('tab_bar.account.tab');
    await person.tapId('account.logout.option');
    await person.confirm('Log out');
    await person.field('Enter Server URL').waitFor();
  }
}
