/*
 * Checks by tables of examples what passes as an e-mail address and where title case puts its
 * capitals.
 */
import { expect, test } from 'vitest';
import { isEmail, toTitleCase } from './text';

test.each([
  ['ann@example', true],
  ['ann@@example', false],
  ['ann @example', false],
  ['@example', false],
])('%s is an e-mail address: %s', (text, expected) => expect(isEmail(text)).toBe(expected));

// A word runs on to the next white space, so "_" and "'" start no new one; "¿" is skipped, since
// `\w` doesn't match it.
test.each([
  ['dnd', 'Dnd'],
  ['out_of_office', 'Out_of_office'],
  ["it's ¿ELSE", "It's ¿Else"],
])('%s in title case is %s', (text, title) => expect(toTitleCase(text)).toBe(title));
