import { asNotification, covered } from '@platform/notifications/arrival';
import { present } from '@platform/notifications/delivered';
import { readPayload } from '@platform/notifications/notification';
import { readPushSettings } from '@platform/notifications/push_settings';
import { repeatSubscription } from '@platform/notifications/subscription';
import { forgetSessions } from './media_session';

/**
 * Shows the message, unless it was sent for somebody who has signed out. Then the host hasn't heard of the logout, and
 * is told now: a browser forgives only a few pushes that show nothing.
 */
export async function onPush({ data }: PushEvent) {
  forgetSessions(); // what this worker has read may be older than a lock or a logout
  const notification = await read(data).catch(() => undefined);
  await (notification ? present(notification) : repeatSubscription());
}

async function read(data: PushMessageData | null) {
  const notification = await asNotification(readPayload(data?.json()));
  const { servers } = await readPushSettings();
  const server = servers.find(({ url }) => url === notification?.payload.server_url);
  return notification && server && covered(notification, server.cover);
}
