/*
 * Checks the search patterns as plain text, without running them in SQLite.
 */
import { expect, test } from 'vitest';
import { inEitherForm, sanitizeLikeString } from './search_pattern';

// The emoji is two UTF-16 units but gives a single "_", because the expression has the `u` flag.
test.each([
  ['Über ж7٣', 'Über_ж7٣'],
  [`%_. '"\\-`, '________'],
  ['a😀b', 'a_b'],
])('the term %s is searched for as %s', (term, pattern) => expect(sanitizeLikeString(term)).toBe(pattern));

test('a letter is searched for as its capital too, unless that has two letters', () => {
  expect(inEitherForm('ø')).toContain('Ø');
  expect(inEitherForm('ŉ')).not.toContain('N');
});
