/*
 * Checks that digits of several scripts are read as plain ones, and typed numbers as `Number`
 * takes them.
 */
import { expect, test } from 'vitest';
import { toPlainDigits, toPlainNumber } from './digits';

test.each(['۲۴۶۸۱۰', '٢٤٦٨١٠', '२४६८१०', '๒๔๖๘๑๐', '２４６８１０', '𝟐𝟒𝟔𝟖𝟏𝟎', '246810'])(
  'the code %s is 246810',
  (typed) => expect(toPlainDigits(typed)).toBe('246810'),
);

// In "1,2,3" no comma is replaced, so `Number` can't read it.
test.each([
  ['-۲٫۵', -2.5],
  ['－２．５', -2.5],
  ['2,5', 2.5],
  [' ,25 ', 0.25],
  ['1,250', Number.NaN], // is another number for an American than for a German
  ['1,2,3', Number.NaN],
  ['1e3', 1000],
])('the typed number "%s" is %d', (typed, value) => expect(Number(toPlainNumber(typed))).toBe(value));
