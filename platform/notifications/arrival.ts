/** How a push message becomes a notification, in a window and in the service worker alike. */
import { displayName } from '@platform/device/application';
import { findSender } from './device_id';
import type { PushNotification, PushPayload } from './notification';
import { readPushSettings } from './push_settings';

/**
 * Finds the message's server by the sending id that it went to, whatever the message itself says. Gives undefined when
 * the device has signed out of that server.
 */
export async function asNotification({ device_id, ...sent }: PushPayload): Promise<PushNotification | undefined> {
  const server_url = await findSender(device_id);
  if (!server_url) return undefined;
  const { texts } = await readPushSettings();
  return {
    identifier: sent.identifier ?? sent.ack_id ?? crypto.randomUUID(),
    title: sent.channel_name || displayName,
    body: sent.message || (sent.type === 'message' ? texts.newMessages : ''),
    ...(sent.type === 'session' && !sent.message && (await sessionReminderOf(server_url))),
    payload: { ...sent, server_url },
  };
}

/**
 * The notification as the system may show it. A `cover` takes the place of its title, and its text is left out, unless
 * it only tells that a session has ended. A reply that couldn't be sent is kept unseen, since a full device has it
 * nowhere else.
 */
export function covered(notification: PushNotification, cover?: string): PushNotification {
  if (!cover || notification.payload.type === 'session') return notification;
  return { ...notification, ...(!notification.isUnsent && { title: cover, body: '' }), isConcealed: true };
}

async function sessionReminderOf(serverUrl: string) {
  const { reminders, texts } = await readPushSettings();
  const { title = texts.sessionExpired, body = '' } = reminders.find((one) => one.serverUrl === serverUrl) ?? {};
  return { title, body };
}
