import { expect, test } from 'vitest';
import { buildQueryString } from './query_string';

test.each([
  [{ page: 0, include_deleted: false }, '?page=0&include_deleted=false'],
  [{ a: null, b: 'x y&ü', c: undefined }, '?b=x%20y%26%C3%BC'],
  [{ term: '👍\uD83D' }, '?term=%F0%9F%91%8D%EF%BF%BD'],
  [{ a: null }, '?'],
  [{}, ''],
  [undefined, ''],
])('%j becomes "%s"', (params, query) => expect(buildQueryString(params)).toBe(query));
