import { expect, test } from 'vitest';
import { isRecordOf, isStringArray, pluckUnique, safeParseJSON, secureGetFromRecord } from './values';

test('JSON that is none comes back as it is', () => {
  const list = ['a'];
  const texts = ['', '{bad', '7th', 'nullable', '-', 'x'];
  expect(texts.map(safeParseJSON)).toEqual(texts);
  const values = [null, true, false, 0, -12, 1.5, 2e21, 1e-9, '', 'a', [], { a: 1 }];
  expect(values.map((value) => safeParseJSON(` ${JSON.stringify(value)}\n`))).toEqual(values);
  expect(safeParseJSON(list)).toBe(list);
});

test('shapes are told apart, and inherited members are no entries', () => {
  const isText = (value: unknown) => typeof value === 'string';
  expect([[], ['a'], ['a', 1], 'a'].map(isStringArray)).toEqual([true, true, false, false]);
  expect([{}, { a: 'b' }, { a: 1 }, null].map((value) => isRecordOf(value, isText))).toEqual([
    true,
    true,
    false,
    false,
  ]);
  expect(secureGetFromRecord({ a: 1 }, 'a')).toBe(1);
  expect(secureGetFromRecord({}, 'toString')).toBeUndefined();
});

test('distinct values keep their order', () =>
  expect(pluckUnique('id')([{ id: 'b' }, { id: 'a' }, { id: 'b' }])).toEqual(['b', 'a']));
