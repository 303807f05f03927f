import { afterEach, expect, test, vi } from 'vitest';
import { logDebug, logError, setLogSink } from './log';

afterEach(() => setLogSink());

function logged(...values: unknown[]) {
  const sink = vi.fn();
  setLogSink(sink);
  logDebug('m', ...values);
  return sink.mock.calls[0]?.[1];
}

test('an entry holds the message and all values, errors and circular records too', () => {
  const circle: Record<string, unknown> = {};
  circle.self = circle;
  expect(logged('a', 1, undefined, { b: [null], error: new TypeError('bad') }, new Error('worse'), circle)).toBe(
    'm a 1 undefined {"b":[null],"error":"TypeError: bad"} Error: worse [object Object]',
  );
});

test.each([
  [
    'https://a.example/api/v4/teams/invite/s3cret?x=s3cret',
    'https://a.example/api/v4/teams/invite/<filtered>?<filtered>',
  ],
  ['at https://ann:s3cret@a.example/b#s3cret, then', 'at https://<filtered>@a.example/b?<filtered> then'],
  ['vlauth://callback?VLTOKEN=s3cret&VLCSRF=s3cret', 'vlauth://callback?<filtered>'],
  ["/suggest?command='/msg%20ann%20s3cret'", '/suggest?<filtered>'],
  ['Authorization: BEARER s3cret', 'Authorization: <filtered>'],
  ['sent bearer s3cret.s3-cret=', 'sent bearer <filtered>'],
  ['android_rn-v2:s3cret', 'android_rn-v2:<filtered>'],
  [
    { headers: { authorization: 'Bearer s3cret', Cookie: 'a="s3cret"; b=s3cret' } },
    '{"headers":{"authorization":<filtered>,"Cookie":<filtered>}}',
  ],
  [
    { body: JSON.stringify({ password: 's3cret, s3cret', id: 1 }) },
    '{"body":"{\\"password\\":<filtered>,\\"id\\":1}"}',
  ],
  [new Error('no answer from /users/login?token=s3cret'), 'Error: no answer from /users/login?<filtered>'],
  ['Is it a token? Yes: /a/b', 'Is it a token? Yes: /a/b'],
])('%j is kept as %s', (value, text) => expect(logged(value)).toBe(`m ${text}`));

test('a failing sink takes nobody along', () => {
  setLogSink(() => {
    throw new Error('full');
  });
  expect(() => logError('a')).not.toThrow();
});
