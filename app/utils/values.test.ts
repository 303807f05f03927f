import { expect, test } from 'vitest';
import { isRecordOf, isStringArray, pluckUnique, safeParseJSON, secureGetFromRecord } from './values';

test('JSON that is none comes back as it is', () => {
  const list = ['a'];
  expect(['{bad', 'null', '{"a":1}'].map(safeParseJSON)).toEqual(['{bad', null, { a: 1 }]);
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
