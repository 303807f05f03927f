/*
 * Turns small push payloads into what the app reads and checks the text, the flags and the fields
 * that survive. The last test first sends its payload through `readPayload`, so it covers both
 * steps together.
 */
import { readPayload } from '@platform/notifications/notification';
import { expect, test } from 'vitest';
import { convertToNotificationData } from './notification';

// For the type "message" the payload's own `body` is passed over: without a `message`, the outer
// "shown" steps in. Another type reads only the payload's `body`.
test.each([
  ['message', { message: 'Hello' }, 'Hello'],
  ['message', { body: 'ignored' }, 'shown'],
  ['clear', { message: 'ignored', body: 'told' }, 'told'],
])('the text of a notification of the type "%s" with %j is "%s"', (type, payload, message) => {
  const notification = { identifier: 'n1', body: 'shown', payload: { type, ...payload } };
  expect(convertToNotificationData(notification).payload?.message).toBe(message);
});

test('only known fields come through, whoever sent them', () => {
  // `is_crt_enabled` comes as text, and `Boolean('false')` would be true.
  const payload = { type: 'message', post_id: 'p1', is_crt_enabled: 'false', serverUrl: 'https://evil.example' };
  const converted = convertToNotificationData({ identifier: 'n1', body: 'Hello', payload }, { tapped: false });
  expect(converted).toMatchObject({ identifier: 'n1', userInteraction: false, foreground: false });
  expect(converted.payload).toMatchObject({ identifier: 'n1', post_id: 'p1', isCRTEnabled: false });
  expect(converted.payload).not.toHaveProperty('serverUrl');
  // Without a payload the conversion returns early and adds no flags.
  expect(convertToNotificationData({ identifier: 'n1' })).toEqual({ identifier: 'n1' });
});

test('of a push only what is a text counts as one', () => {
  const payload = readPayload({ type: 'message', message: {}, channel_name: [1], sender_name: 5, post_id: 'p' });
  // No outer `body` is given, since it would replace the missing message.
  const read = convertToNotificationData({ payload }).payload;
  expect(read).toMatchObject({ message: undefined, channel_name: undefined, sender_name: undefined, post_id: 'p' });
  expect(readPayload({ type: 'message', message: ' \n' })).toEqual({ type: 'message' });
});
