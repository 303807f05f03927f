/*
 * Checks how nested errors turn into text and how the server's name for an error is found,
 * following `details` from one error to the next but only to a fixed depth.
 */
import { expect, test } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import { getErrorMessage, getFullErrorMessage, getServerError } from './client_error';

const intl = { id: 'no.such.text', defaultMessage: 'Hello {name}', values: { name: 'Ann' } };

/** Each error has the next one as its details. */
const chain = (...errors: object[]): object => errors.reduceRight((details, error) => ({ ...error, details }));

// Null details read as an unknown error, undefined ones add nothing, and the sixth message of a
// chain is cut. `{name}` stays unfilled here.
test.each<[unknown, string]>([
  ['plain', 'plain'],
  [{ message: 'a', intl }, 'Hello {name}'],
  [{ message: 'a', details: null }, 'a; Unknown error'],
  [{ message: 'a', details: undefined }, 'a'],
  [chain(...'abcdef'.split('').map((message) => ({ message }))), 'a; b; c; d; e'],
])('%j reads %s', (error, text) => expect(getFullErrorMessage(error)).toBe(text));

test('people read an error in their language', () =>
  expect(getErrorMessage({ intl }, getIntlShape())).toBe('Hello Ann'));

// The outermost error is the first level, so a name on the fifth isn't found.
test("the server's name for an error is looked for four levels deep", () => {
  const named = { server_error_id: 'gone' };
  expect(getServerError(chain({}, {}, {}, named))).toBe('gone');
  expect(getServerError(chain({}, {}, {}, {}, named))).toBeUndefined();
});
