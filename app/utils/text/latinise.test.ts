/*
 * Checks the replacement of Latin letters, the form that searches compare, and the size of the
 * table.
 */
import { expect, test } from 'vitest';
import { latinise, latinMap, searchForm } from './latinise';

test('variant Latin letters become plain ones, everything else stays', () => {
  expect(latinise('Crème Brûlée, Straße, Łódź; ŒÆ ǅ ﬃ ₐ ẜ ƕ')).toBe('Creme Brulee, Strasse, Lodz; OEAE D ffi a s hv');
  // "ŉ" decomposes into an apostrophe and "n", which aren't letters alone, so it stays.
  const untouched = 'Ð þ ŋ ə ŉ ﬅ Ａ ² Ж Ω 日 👍 -_';
  expect(latinise(untouched)).toBe(untouched);
});

test.each([
  ['ΠΑΣ', 'πασχα'],
  ['شركة علي', 'شرکة علی'],
  ['خانه‌ها', 'خانهها'],
  ['ＡＢＣ', 'abc'],
  ['Große Ærø', 'grosse aero'],
])('for a search, %s is how %s begins', (one, other) => expect(searchForm(other)).toMatch(searchForm(one)));

test('the table is complete', () => {
  const lengths = [...latinMap().values()].map((plain) => plain.length);
  const count = (length: number) => lengths.filter((other) => other === length).length;
  // 765, 59 and 2 add up to 826, so no replacement is empty or longer than three letters.
  expect([count(1), count(2), count(3), latinMap().size]).toEqual([765, 59, 2, 826]);
});
