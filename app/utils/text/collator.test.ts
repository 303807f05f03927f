import { expect, test } from 'vitest';
import { collator } from './collator';

test.each(['en', 'es_MX', ''])('names sort by letters and numbers, with the locale "%s" too', (locale) => {
  const names = ['Zulu', 'Room 10', 'room 2', 'Älpha'];
  expect(names.sort(collator(locale).compare)).toEqual(['Älpha', 'room 2', 'Room 10', 'Zulu']);
});

test('a locale has its own order, and one collator', () => {
  expect(['Zulu', 'Älpha'].sort(collator('sv').compare)).toEqual(['Zulu', 'Älpha']);
  expect(collator('sv')).toBe(collator('sv'));
});
