/*
 * Checks the emoji functions against the real tables, so the expected names and counts change with
 * `emoji.json`. `pelican` serves as the custom emoji throughout: it is found only because each
 * call passes it in.
 */
import { expect, test } from 'vitest';
import { EmojiIndicesByCategory } from './categories';
import {
  getEmojiFirstAlias,
  getValidEmojis,
  hasJumboEmojiOnly,
  isCustomEmojiEnabled,
  isReactionMatch,
  matchEmoticons,
} from './emoji';
import { Emojis } from './tables';

test.each([
  ['thumbsup', '+1'],
  ['satisfied', 'laughing'],
  ['wave_dark_skin_tone', 'wave_dark_skin_tone'],
  ['pelican', 'pelican'],
])('the first alias of %s is %s', (name, alias) => expect(getEmojiFirstAlias(name)).toBe(alias));

// Names follow the order of the patterns, not of the text: colon names, then emoticons in the
// order of `EMOTICONS`, then characters. So the wave that opens the last text comes out last.
test.each([
  [':smile: and :thumbsup: :smile:', ['smile', 'thumbsup']],
  [':pelican: :nothing: a:b', ['pelican']],
  ['well :) :D\n<3', ['slightly_smiling_face', 'smile', 'heart']],
  [':):) http://x', []],
  ['❤️ 👋🏻 ☝🏿 🏴󠁧󠁢󠁷󠁬󠁳󠁿 5', ['heart', 'wave_light_skin_tone', 'point_up_dark_skin_tone', 'flag-wales']],
  ['👋 then :wink: then :/', ['wink', 'confused', 'wave']],
])('the emoji of %j are %j', (text, names) =>
  expect(getValidEmojis(matchEmoticons(text), [{ name: 'pelican' }])).toEqual(names),
);

// Eight emoji are the limit, so the added `:)` makes nine and fails. Pieces are split at spaces
// and newlines only: a tab stays inside its piece, which then no longer equals its joined emoji.
test.each([
  ['👋'.repeat(8), true],
  [`${'👋'.repeat(8)} :)`, false],
  [' :smile: :)\n:pelican: 👨‍👩‍👧 X-D ', true],
  ['⭐\uFE0F⚡\uFE0F', true],
  [':nothing:', false],
  ['👋 hi', false],
  ['👋5', false],
  [':-))', false],
  ['👋\t👋', false],
  [' \n', false],
])('whether %j is a few emoji and nothing else: %s', (message, expected) =>
  expect(hasJumboEmojiOnly(message, ['pelican'])).toBe(expected),
);

test.each([
  ['+:smile:', { add: true, emoji: 'smile' }],
  ['-:pelican: \n', { add: false, emoji: 'pelican' }],
  [' +:smile:', null],
  ['+:smile: too', null],
  ['+:nothing:', null],
])('as a reaction %j is %j', (text, match) => expect(isReactionMatch(text, [{ name: 'pelican' }])).toEqual(match));

test.each([
  ['{"EnableCustomEmoji":"true"}', true],
  ['{"value":{"EnableCustomEmoji":"true"}}', true],
  ['{"EnableCustomEmoji":true}', false],
  ['{}', false],
])('whether a server with the settings %s has custom emoji: %s', (settings, expected) =>
  expect(isCustomEmojiEnabled(JSON.parse(settings))).toBe(expected),
);

// `getSkin` goes by the first person's tone, so an emoji of several people can have more than one
// variant under 1F3FF, but only one entry under `default`.
test.each([
  ['default', 347, 'wave'],
  ['1F3FF', 363, 'wave_dark_skin_tone'],
] as const)('of the people in the tone %s, %i in all, those without tones come first', (skinTone, count, waving) => {
  const places = EmojiIndicesByCategory.get(skinTone)?.get('people-body') ?? [];
  const names = places.flatMap((place) => Emojis[place]?.short_name ?? []);
  expect(names).toHaveLength(count);
  expect(names.filter((name) => /^(wave|brain)/.test(name))).toEqual(['brain', waving]);
});
