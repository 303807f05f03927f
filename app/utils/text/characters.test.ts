/*
 * Checks that joined emoji, Hindi syllables and letters with separate accents each count as one.
 */
import { expect, test } from 'vitest';
import { firstCharacters } from './characters';

test.each([
  ['Harbour', 'Ha'],
  ['👨‍👩‍👧👍🏽 Familie', '👨‍👩‍👧👍🏽'],
  ['नीति दल', 'नीति'],
  ['Élan'.normalize('NFD'), 'Él'.normalize('NFD')],
])('the first two characters of %s are %s', (name, start) => expect(firstCharacters(name, 2)).toBe(start));
