/*
 * Pins down which text before the caret counts as a name, a channel or an emoji being typed, and
 * what that text becomes once a suggestion is chosen. The tables pair a text with the expected
 * term, and the first two also say whether the field is a search. The last test covers the
 * completion.
 */
import { expect, test } from 'vitest';
import {
  completeAtMention,
  completeChannelMention,
  getMatchTermForAtMention,
  getMatchTermForChannelMention,
  getMatchTermForEmoji,
} from './terms';

// A plain `toLowerCase` makes "i" and a separate combining dot of "İ", so the rows with that
// letter would fail with it.
test.each([
  ['@', false, ''],
  ['é@Bob Bu', false, 'bob bu'],
  ['@İpek', false, 'ipek'],
  ['@ann and @b', false, 'b'],
  ['了解＠花', false, '花'],
  ['@ann at bob@example', false, undefined],
  ['@bob\n', false, undefined],
  ['from: @Bo', true, 'bo'],
  ['tide FROM:\n bo', true, 'bo'],
  ['wherefrom: bo', true, undefined],
  ['@bo', true, undefined],
])('in %j (search: %s) the name is %j', (head, isSearch, term) =>
  expect(getMatchTermForAtMention(head, { isSearch })).toBe(term),
);

test.each([
  ['see ~Town Sq', false, 'town sq'],
  ['~İzm', false, 'izm'],
  ['~~gone', false, undefined],
  ['a~b', false, undefined],
  ['tide Channel: Dev', true, 'dev'],
  ['within: dev', true, undefined],
  ['İn:Dev', true, 'dev'],
  ['in：dev', true, 'dev'],
])('in %j (search: %s) the channel is %j', (head, isSearch, term) =>
  expect(getMatchTermForChannelMention(head, { isSearch })).toBe(term),
);

// A colon right after a Latin letter or a digit, even a Persian one, starts no emoji, while
// Chinese, Arabic or Hindi letters may precede it.
test.each([
  ['so :Smi', 'smi'],
  [':İce', 'ice'],
  ['-:smi', 'smi'],
  ['a +:smi', undefined],
  ['at 12:30', undefined],
  ['at ۱۲:30', undefined],
  ['http://smi', undefined],
  ['é:smi', undefined],
  ['了解:smi', 'smi'],
  ['سلام:smi', 'smi'],
  ['दिल्ली:smi', 'smi'],
  [':smile:', undefined],
  [':smi ', undefined],
])('in %j the emoji is %j', (head, term) => expect(getMatchTermForEmoji(head)).toBe(term));

test('a name is inserted as it is, under the flag that was typed', () => {
  expect(completeAtMention('@ann, @b', '$&b', { isSearch: false })).toBe('@ann, @$&b ');
  expect(completeAtMention('tide from:@b', 'bob', { isSearch: true })).toBe('tide from: bob ');
  expect(completeChannelMention('tide in:d', 'dev', { isSearch: true })).toBe('tide in: dev ');
  expect(completeChannelMention('tide channel:d', 'dev', { isSearch: true })).toBe('tide channel: dev ');
});
