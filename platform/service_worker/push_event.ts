import { displayName } from '@platform/device/application';
import { asNotification, covered } from '@platform/notifications/arrival';
import { present } from '@platform/notifications/delivered';
import { type PushNotification, readPayload } from '@platform/notifications/notification';
import { readPushSettings } from '@platform/notifications/push_settings';
import { forgetSessions } from './media_session';

/** Shown for a message that can't be read, or whose server the device has signed out of. */
const BLANK: PushNotification = { identifier: '', title: displayName, body: '', payload: {} };

/** Always shows something: Safari ends a subscription whose pushes show nothing. */
export async function onPush({ data }: PushEvent) {
  forgetSessions(); // what this worker has read may be older than a lock or a logout
  const notification = await read(data).catch(() => undefined);
  await present(notification ?? BLANK);
}

async function read(data: PushMessageData | null) {
  const notification = await asNotification(readPayload(data?.json()));
  const { servers } = await readPushSettings();
  const server = servers.find(({ url }) => url === notification?.payload.server_url);
  return notification && server && covered(notification, server.cover);
}
