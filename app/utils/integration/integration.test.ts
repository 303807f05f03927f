import { expect, test } from 'vitest';
import { filterOptions } from './integration';

test('an option’s text and value stand in for each other', () => {
  const options = [{ text: 'Yes' }, { text: '', value: 'no' }, { text: 'A', value: 'a' }, { text: '', value: '' }, {}];
  expect(filterOptions(options)).toEqual([
    { text: 'Yes', value: 'Yes' },
    { text: 'no', value: 'no' },
    { text: 'A', value: 'a' },
  ]);
  expect(filterOptions()).toBeUndefined();
});
