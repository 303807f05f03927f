/*
 * Runs searches over the real built-in names plus the custom ones that a test adds, with the index
 * built by `getEmojiIndex` and the results ordered by `compareEmojis`.
 */
import { expect, test } from 'vitest';
import type { SkinCode } from '@/constants/emoji';
import { compareEmojis, getEmojiIndex, searchEmojis } from './search';

const search = (term: string, skinTone: SkinCode = 'default', custom: string[] = []) =>
  searchEmojis(
    getEmojiIndex(
      skinTone,
      custom.map((name) => ({ name })),
    ),
    term,
    'en',
  );

test('names that begin with the term come first, then those that hold it, then those much like it', () => {
  const custom = ['a_pelicon', 'pelicans', 'big_pelican', 'pelican', 'pelt'];
  // `pelt` scores too badly to be kept, while `a_pelicon` is near enough but comes last, as it
  // doesn't contain the term.
  expect(search('PELİCAN', 'default', custom)).toEqual(['pelican', 'pelicans', 'big_pelican', 'a_pelicon']);
});

// The filter drops names that are merely similar. Plain alphabetical order would put `thumbsdown`
// first; `sortedAs` prevents that.
test.each([
  ['thumbs', 'default', ['thumbsup', 'thumbsdown']],
  ['thumbs', '1F3FB', ['thumbsup_light_skin_tone', 'thumbsdown_light_skin_tone']],
  ['1_dark', '1F3FF', ['+1_dark_skin_tone', '-1_dark_skin_tone']],
] as const)('%s in the tone %s finds that tone alone, up before down', (term, skinTone, names) =>
  expect(search(term, skinTone).filter((name) => name.includes(term))).toEqual(names),
);

test('a custom emoji with a built-in name is found once', () =>
  expect(search('avocado', 'default', ['avocado'])).toEqual(['avocado']));

test('emoji are compared by name, and what is missing comes last', () => {
  // Listed in exactly the reverse of the sorted order. `short_name` wins over `name`, so the last
  // entry sorts as `dodo`, not `zebra`.
  const emojis = ['', 'pelican', { name: 'gull' }, { short_name: 'dodo', name: 'zebra' }];
  expect(emojis.toSorted((one, other) => compareEmojis(one, other, { locale: 'en' }))).toEqual(emojis.toReversed());
});

test('the same names share one index', () =>
  expect(getEmojiIndex('default', [{ name: 'pelican' }])).toBe(getEmojiIndex('default', [{ name: 'pelican' }])));
