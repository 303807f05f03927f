/*
 * Checks the order of names, and that the shortcut for plain English names agrees with
 * `Intl.Collator`.
 */
import { expect, test } from 'vitest';
import { collator } from './collator';

test.each(['en', 'es_MX', ''])('names sort by letters and numbers, with the locale "%s" too', (locale) => {
  const names = ['Zulu', 'Room 10', 'room 2', 'Älpha'];
  expect(names.sort(collator(locale).compare)).toEqual(['Älpha', 'room 2', 'Room 10', 'Zulu']);
});

test('a locale has its own order, and one collator', () => {
  // Swedish has "Ä" after "Z", while English sorts it with "A".
  expect(['Zulu', 'Älpha'].sort(collator('sv').compare)).toEqual(['Zulu', 'Älpha']);
  expect(collator('sv')).toBe(collator('sv'));
});

test('English names are in the order of Intl', () => {
  const parts = [...` _-,;:!?.'"()[]{}@*/\\&#%\`^+<=>|~$aAbBzZé`, '', 'ch', '0', '9', '10', '007'];
  // Joins each part with each other one, which also gives numbers such as "09" that the shortcut
  // leaves to `Intl`.
  const names = parts.flatMap((one) => parts.map((other) => one + other));
  const { compare } = new Intl.Collator('en', { numeric: true });
  // Only the signs have to agree, since the sizes of the results differ.
  const isWrong = (one: string, other: string) =>
    Math.sign(collator('en').compare(one, other)) !== Math.sign(compare(one, other));
  expect(names.flatMap((one) => names.filter((other) => isWrong(one, other)).map((other) => [one, other]))).toEqual([]);
});
