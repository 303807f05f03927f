/*
 * Checks which text an error gives, depending on whether an intl shape is passed: with one the
 * text is meant for users, without one for the log. Nested errors are built with `chain`, because
 * the functions under test walk through `details` to find causes, connection failures and the
 * server's error name.
 */
import { ConnectionError } from '@platform/http/connection_error';
import { expect, test } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import { getErrorMessage, getFullErrorMessage, getOutcomeMessage, getServerError } from './client_error';

const intl = { id: 'no.such.text', defaultMessage: 'Hello {name}', values: { name: 'Ann' } };

/** Nests errors: each has the next one as its `details`. */
const chain = (...errors: object[]): object => errors.reduceRight((details, error) => ({ ...error, details }));

// Details that are null count as a cause without a text, while undefined ends the chain. Of the
// six nested errors only five are read, the outermost and four levels of details, so "f" is
// missing.
test.each<[unknown, string]>([
  ['plain', 'plain'],
  [{ message: 'a', intl }, 'a'],
  [{ intl }, 'Hello {name}'],
  [{ message: 'a', details: null }, 'a; Unknown error'],
  [{ message: 'a', details: undefined }, 'a'],
  [chain(...'abcdef'.split('').map((message) => ({ message }))), 'a; b; c; d; e'],
])('%j reads %s', (error, text) => expect(getFullErrorMessage(error)).toBe(text));

test('people read an error in their language', () =>
  expect(getErrorMessage({ intl }, getIntlShape())).toBe('Hello Ann'));

/**
 * Alone, this is an answer that could not be read. With `details` it counts as a network failure,
 * which is why the first and third rows below show users different texts.
 */
const unreadable = { intl: { id: 'mobile.request.invalid_response', defaultMessage: 'Invalid' } };
const refused = new ConnectionError('refused', 'ECONNREFUSED');

test.each([
  [chain(unreadable, refused), 'Cannot connect to the server.', 'Invalid; ECONNREFUSED'],
  [refused, 'Cannot connect to the server.', 'ECONNREFUSED'],
  [unreadable, 'Received invalid response from the server.', 'Invalid'],
  [new TypeError('null is no object'), 'Unknown error occurred.', 'null is no object'],
])('people read %j as "%s", and the log has "%s"', (error, shown, logged) => {
  expect(getErrorMessage(error, getIntlShape())).toBe(shown);
  expect(getFullErrorMessage(error, getIntlShape())).toBe(shown);
  expect(getFullErrorMessage(error)).toBe(logged);
});

// The kinds "refused" and "offline" prove that the command never reached the server, so the plain
// failure is shown. "host" proves nothing of the sort, so the user is told to check first.
test.each([
  ['Cannot connect to the server.', refused],
  ['Cannot connect to the server.', new ConnectionError('offline', 'There is no connection')],
  ['We don’t know whether this was saved. Please check before you try again.', new ConnectionError('host', 'Lost')],
])('who sent a command reads “%s”', (text, details) =>
  expect(getOutcomeMessage(chain(unreadable, details), getIntlShape())).toBe(text),
);

// The outermost error counts as the first level: a name on the fourth is found, one on the fifth
// is not, although the error texts do reach that far.
test("the server's name for an error is looked for four levels deep", () => {
  const named = { server_error_id: 'gone' };
  expect(getServerError(chain({}, {}, {}, named))).toBe('gone');
  expect(getServerError(chain({}, {}, {}, {}, named))).toBeUndefined();
});
