import { expect, test } from 'vitest';
import { convertToNotificationData } from './notification';

test.each([
  ['message', { message: 'Hello' }, 'Hello'],
  ['message', { body: 'ignored' }, 'shown'],
  ['clear', { message: 'ignored', body: 'told' }, 'told'],
])('the text of a notification of the type "%s" with %j is "%s"', (type, payload, message) => {
  const notification = { identifier: 'n1', body: 'shown', payload: { type, ...payload } };
  expect(convertToNotificationData(notification).payload?.message).toBe(message);
});

test('only known fields come through, whoever sent them', () => {
  const payload = { type: 'message', post_id: 'p1', is_crt_enabled: 'false', serverUrl: 'https://evil.example' };
  const converted = convertToNotificationData({ identifier: 'n1', body: 'Hello', payload }, false);
  expect(converted).toMatchObject({ identifier: 'n1', userInteraction: false, foreground: false });
  expect(converted.payload).toMatchObject({ identifier: 'n1', post_id: 'p1', isCRTEnabled: false });
  expect(converted.payload).not.toHaveProperty('serverUrl');
  expect(convertToNotificationData({ identifier: 'n1' })).toEqual({ identifier: 'n1' });
});
