/*
 * Tests the emoji picker in a browser, as a modal over test screens, with a test database and a
 * stubbed client. They cover the tabs and the scrolling, skin tones, the search with its server
 * results, the paging of custom emoji, and the entry for a bookmark's file. Most of them begin
 * with `open`, which waits for the grid, and hand the server's answers to spies beforehand.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { Screens } from '@/constants';
import { queryAllCustomEmojis } from '@/database/queries/emoji';
import { showModalOverCurrentContext } from '@/navigation/navigation';
import type { ApiCustomEmoji } from '@/types/emoji';
import { EmojiPickerScreen } from './EmojiPickerScreen';

// Replaces one function and keeps the rest of the module. `rxjs` is imported inside because Vitest
// hoists `vi.mock` above the imports of the file.
vi.mock('@/database/queries/app/global', async (original) => {
  const { of } = await import('rxjs');
  return { ...(await original<object>()), observeTutorialWatched: () => of(true) };
});

const { getServer, show } = openTestPostScreens({ EmojiPicker: EmojiPickerScreen });

const list = page.getByTestId('emoji_picker.section_list');
const field = page.getByPlaceholder('Search');
const tab = (name: string) => page.getByRole('tab', { name });
const selectedTab = page.getByRole('tab', { selected: true });

const customEmoji = (name: string): ApiCustomEmoji => ({
  id: name,
  name,
  creator_id: 'ann',
  create_at: 1,
  update_at: 1,
  delete_at: 0,
});
const BERTHS = Array.from({ length: 250 }, (_, number) => customEmoji(`berth_${number}`));

// `void` matters here: Vitest takes a function returned from `beforeEach` for a cleanup and would
// call it, and a spy is a function.
beforeEach(() => void vi.spyOn(getServer().client, 'savePreferences').mockResolvedValue({ status: 'OK' }));

/**
 * Waits until an emoji is visible, so the tests don't act on a grid that is still empty. The
 * returned spy records what was picked.
 */
async function open(props = {}) {
  const onEmojiPress = vi.fn();
  await show();
  await showModalOverCurrentContext(Screens.EMOJI_PICKER, { passProps: { ...props, onEmojiPress } });
  await expect.element(button(':grinning:')).toBeVisible();
  return onEmojiPress;
}

/** Serves 250 custom emoji in pages. One of them is stored already. */
async function servePages() {
  const { client, operator, setConfig } = getServer();
  await setConfig({ EnableCustomEmoji: 'true' });
  // Stores 'berth_100' in advance, so that one of the pages holds an emoji the database already
  // knows.
  await operator.handleCustomEmojis({ emojis: BERTHS.slice(100, 101), prepareRecordsOnly: false });
  return vi
    .spyOn(client, 'getCustomEmojis')
    .mockImplementation(async ({ page = 0, perPage = 0 } = {}) => BERTHS.slice(page * perPage, (page + 1) * perPage));
}

/**
 * Scrolling by the full height overshoots, and the browser stops at the end. The count comes from
 * the database, not from the screen, as the list may render only a part.
 */
function scrollToEndAndCount() {
  list.element().scrollBy(0, list.element().scrollHeight);
  return queryAllCustomEmojis(getServer().database).fetchCount();
}

test('an icon brings its section to the top, a second time too, and the icons follow the list', async () => {
  await open();
  // The second round shows that a tab works again after the list has been scrolled away from its
  // section.
  for (let time = 0; time < 2; time++) {
    await tab('Flags').click();
    await expect.element(button(':checkered_flag:')).toBeInViewport();
    const top = (locator: typeof list) => locator.element().getBoundingClientRect().top;
    // Polls until the scrolling has settled. The emoji has to end up 28 pixels below the top of
    // the list, to within half a pixel.
    await expect.poll(() => top(button(':checkered_flag:')) - top(list)).toBeCloseTo(28, 0);
    await expect.element(selectedTab).toHaveAccessibleName('Flags');
    // Ten pixels back are enough to bring the end of the previous section to the top, and the
    // selected tab has to follow.
    list.element().scrollBy(0, -10);
    await expect.element(selectedTab).toHaveAccessibleName('Symbols');
  }
});

test('a chosen tone holds for the results, and for the grid after them; a pick closes the sheet', async () => {
  const onEmojiPress = await open();
  await button('Default Skin Tone').click();
  await page.getByRole('radio', { name: 'light skin tone', exact: true }).click();
  // The colons and the capital must not hinder the search. While there are results, no tab is
  // selected.
  await field.fill(':Wave:');
  await expect.element(button(':wave_light_skin_tone:')).toBeVisible();
  await expect.element(selectedTab).not.toBeInTheDocument();

  // A lone colon counts as no search, so the grid and its tabs return.
  await field.fill(':');
  await tab('People & Body').click();
  list.element().scrollBy(0, 300);
  await button(':+1_light_skin_tone:').click();
  await expect.element(field).not.toBeInTheDocument();
  // Exactly one pick is expected, by name with the tone and without colons.
  expect(onEmojiPress.mock.calls).toEqual([['+1_light_skin_tone']]);
});

test('whoever searches by keyboard hears how many were found, and gets to the skin tones', async () => {
  await open();
  await field.fill('wave');
  await expect.element(page.getByRole('status')).toHaveTextContent(/^\d+ search results?$/);
  await userEvent.keyboard('{Tab}{Tab}');
  await expect.element(button('Default Skin Tone')).toHaveFocus();
});

// 'constructor' is a name that plain objects inherit, so a lookup by mere indexing would find
// something that isn't a tone.
test.each(['1f3fb', 'constructor'])('the unknown tone "%s" counts as the default one', async (value) => {
  const preferences = [{ user_id: 'me', category: 'emoji', name: 'emoji_skintone', value }];
  await getServer().operator.handlePreferences({ preferences, prepareRecordsOnly: false });
  await open();
  await field.fill('wave');
  await expect.element(button(':wave:')).toBeVisible();
});

test('what the server finds joins the results, which say so if it could not be asked', async () => {
  const { client, setConfig } = getServer();
  await setConfig({ EnableCustomEmoji: 'true' });
  const search = vi.spyOn(client, 'searchCustomEmoji').mockResolvedValue([customEmoji('anchovy')]);
  // Only the first search fails. The built-in ':anchor:' must appear all the same, and the retry
  // then gets 'anchovy'.
  search.mockRejectedValueOnce(new Error('offline'));
  await open();
  await field.fill(':Anch');
  await expect.element(button(':anchor:')).toBeVisible();
  await button('Retry').click();
  await expect.element(button(':anchovy:')).toBeVisible();
  await expect.element(button('Retry')).not.toBeInTheDocument();
  // The server is asked twice for the same text, without the colon but with its capital.
  expect(search.mock.calls).toEqual([['Anch'], ['Anch']]);
});

test('at the end of the list all of the server’s emoji come, by name, also those of the pages that seemed stored', async () => {
  const getPage = await servePages();
  await open();
  expect(getPage).not.toHaveBeenCalled();
  await tab('Custom').click();
  // Each poll scrolls again, because every page that arrives makes the list longer and moves its
  // end away.
  await expect.poll(scrollToEndAndCount).toBe(250);
  const names = await queryAllCustomEmojis(getServer().database).fetch();
  // The expected order is that of strings, in which 'berth_10' comes before 'berth_2'.
  expect(names.map(({ name }) => name)).toEqual(BERTHS.map(({ name }) => name).sort());
  // Goes on scrolling while it polls. The pages must have been requested in order and once each,
  // in spite of the emoji stored beforehand.
  const pages = () => scrollToEndAndCount().then(() => getPage.mock.calls.map(([options]) => options?.page));
  await expect.poll(pages).toEqual([0, 1, 2, 3]);
});

test('a page that fails is asked for again, though the list is at its end', async () => {
  const getPage = await servePages();
  getPage.mockRejectedValueOnce(new Error('offline'));
  await open();
  await tab('Custom').click();
  // One rejected call and no other yet: the failure is certain before the test waits for the next
  // request.
  await expect.poll(() => getPage.mock.settledResults).toMatchObject([{ type: 'rejected' }]);
  // Nothing scrolls in between, so the picker has to repeat the request by itself. The longer
  // timeout leaves it time for that.
  await expect.poll(() => getPage.mock.calls.length, { timeout: 10_000 }).toBeGreaterThan(1);
  await expect.poll(scrollToEndAndCount).toBe(250);
});

test('a bookmark’s own file is picked as the empty name', async () => {
  // With a file passed in, the list starts with a section of its own, 'Default', whose tab is
  // selected at first.
  const onEmojiPress = await open({ file: { name: 'tides.pdf', extension: 'pdf', mime_type: 'application/pdf' } });
  await expect.element(selectedTab).toHaveAccessibleName('Default');
  await button('Default').click();
  expect(onEmojiPress.mock.calls).toEqual([['']]);
});
