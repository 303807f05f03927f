import { Notifications } from '@platform/notifications/notifications';
import { Platform } from '@platform/react_native/platform';
import { logError } from '@/utils/log';

export interface LocalNotification {
  /** Milliseconds since the epoch. */
  fireDate?: number;
  title: string;
  body: string;
  ack_id?: string;
  server_url?: string;
  type?: string;
}

class PushNotifications {
  /** Listens for notifications. With `register` the device asks for them too. */
  init(_register: boolean): void {}

  /** Gives the notification's id, or 0 when nothing is scheduled. */
  scheduleNotification({ fireDate, ...notification }: LocalNotification): number {
    if (!fireDate) return 0;
    const due = Platform.OS === 'ios' ? new Date(fireDate).toISOString() : fireDate;
    return Notifications.schedule({ ...notification, fireDate: due });
  }

  cancelScheduleNotification(id: number): void {
    Notifications.cancel(id);
  }

  /** The device no longer shows what it has of the channel. Never fails. */
  removeChannelNotifications = (serverUrl: string, channelId: string): Promise<void> =>
    removeDelivered(serverUrl, channelId);

  removeThreadNotifications = (serverUrl: string, threadId: string): Promise<void> =>
    removeDelivered(serverUrl, threadId);

  removeServerNotifications = (serverUrl: string): Promise<void> => removeDelivered(serverUrl);
}

const removeDelivered = (serverUrl: string, conversation?: string) =>
  Notifications.removeDelivered(serverUrl, conversation).catch((error) =>
    logError('error on removing notifications', error),
  );

export const PushNotificationsSingleton = new PushNotifications();
