import type { PushNotification as Received } from '@platform/notifications/notification';
import { Notifications, type Presentation } from '@platform/notifications/notifications';
import type { PushTexts } from '@platform/notifications/push_settings';
import { AppState } from '@platform/react_native/app_state';
import { Platform } from '@platform/react_native/platform';
import { storeDeviceToken } from '@/actions/local/global';
import { coverTitle } from '@/actions/local/push_servers';
import { PushNotification } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getDeviceToken } from '@/database/queries/app/global';
import { DEFAULT_LOCALE } from '@/i18n/locale';
import { getIntlShape, getLocalizedMessage, t } from '@/i18n/messages';
import { SESSION_EXPIRED } from '@/utils/alerts';
import { isMainActivity } from '@/utils/device';
import { logDebug, logError } from '@/utils/log';
import { convertToNotificationData, isCallsStartedMessage, type ReceivedNotification } from '@/utils/notification';

/** Every token begins with this name. It tells the chat server which kind of app it sends to. */
const PLATFORM = 'android_rn-v2';

interface LocalNotification {
  /** Milliseconds since the epoch. */
  fireDate?: number;
  title: string;
  body: string;
  ack_id?: string;
  server_url?: string;
  type?: string;
}

type Process = (notification: ReceivedNotification) => Promise<unknown>;

/** Connects the app to the notifications of its device. */
class PushNotifications {
  #process: Process = async () => {};
  /** Set once the device is registered. */
  #token?: string;
  #registration?: Promise<void>;
  #subscriptions: { remove(): void }[] = [];

  /** `process` is called with every notification that arrives or is tapped. */
  setUp(process: Process): void {
    this.#process = process;
  }

  /** Listens for notifications. They come once the device is registered. */
  init(): void {
    this.#removeListeners();
    this.#subscriptions = [
      Notifications.addListener('opened', (notification, completion) => {
        this.#start(convertToNotificationData(notification));
        completion();
      }),
      Notifications.addListener('registered', this.#onRegistered),
      Notifications.addListener('receivedInBackground', (notification, completion) => {
        if (!isVerified(notification)) return;
        this.#start(convertToNotificationData(notification, { tapped: false }));
        completion();
      }),
      Notifications.addListener('receivedInForeground', this.#onReceivedInForeground),
      Notifications.addListener('registrationFailed', (error) => logDebug('Notification registration failed', error)),
      Notifications.addListener('registrationDenied', () => logDebug('Notification registration denied')),
    ];
  }

  /** Asks the person nothing: notifications inside the app need no permission. */
  registerIfNeeded(): Promise<void> {
    this.#registration = Notifications.register();
    return this.#registration;
  }

  /**
   * The device's token for one server. Each server gets a different one. Empty if the device has no token even after a
   * registration that is under way.
   */
  async getDeviceTokenFor(serverUrl: string): Promise<string> {
    await this.#registration;
    const token = this.#token ?? (await getDeviceToken());
    return token && token + (await Notifications.serverMark(serverUrl));
  }

  /** Undefined if the database of the notification's server isn't open. */
  async getServerUrlFromNotification({ payload }: ReceivedNotification): Promise<string | undefined> {
    const url = payload?.server_url;
    return url && Object.hasOwn(DatabaseManagerSingleton.serverDatabases, url) ? url : undefined;
  }

  /** Gives the notification's id, or 0 when nothing is scheduled. */
  scheduleNotification({ fireDate, ...notification }: LocalNotification): number {
    if (!fireDate) return 0;
    const due = Platform.OS === 'ios' ? new Date(fireDate).toISOString() : fireDate;
    return Notifications.schedule({ ...notification, fireDate: due });
  }

  cancelScheduleNotification(id: number): void {
    Notifications.cancel(id);
  }

  /** Removes the channel's notifications from the device. Never fails. */
  removeChannelNotifications = (serverUrl: string, channelId: string): Promise<void> =>
    removeDelivered(serverUrl, channelId);

  removeThreadNotifications = (serverUrl: string, threadId: string): Promise<void> =>
    removeDelivered(serverUrl, threadId);

  removeServerNotifications = (serverUrl: string): Promise<void> => removeDelivered(serverUrl);

  reset(): void {
    this.#removeListeners();
    this.#process = async () => {};
    this.#token = undefined;
    this.#registration = undefined;
  }

  #removeListeners() {
    for (const subscription of this.#subscriptions) subscription.remove();
    this.#subscriptions = [];
  }

  /** Stores the device's token. Each server gets its own version of it, from `getDeviceTokenFor`. */
  #onRegistered = ({ deviceToken }: { deviceToken: string }) => {
    if (this.#token) return;
    this.#token = `${PLATFORM}:${deviceToken}`;
    void storeDeviceToken(this.#token);
    logDebug('Notification token registered');
    Notifications.setCategories([createReplyCategory()]);
    Notifications.setTexts(createTexts());
  };

  #onReceivedInForeground = (received: Received, completion: (presentation: Presentation) => void) => {
    if (!isVerified(received)) return;
    const notification = convertToNotificationData(received, { tapped: false });
    const { currentState } = AppState;
    notification.foreground = currentState === 'active' && isMainActivity();
    if (currentState !== 'inactive') this.#start(notification);
    const isRinging = notification.foreground && isCallsStartedMessage(notification.payload);
    completion({ alert: false, badge: true, sound: !isRinging });
  };

  #start(notification: ReceivedNotification) {
    this.#process(notification).catch((error) => logError('error on processing a notification', error));
  }
}

/** The push proxy sets `verified` to "false" if the notification may not come from the server that it names. */
function isVerified({ payload }: Received) {
  if (payload?.verified !== 'false') return true;
  logDebug('not handling notification because it was not verified, ackId=', payload.ack_id);
  return false;
}

/** The text field in a notification, for answering a message. */
export const createReplyCategory = () => ({
  identifier: PushNotification.CATEGORY,
  actions: [
    {
      identifier: PushNotification.REPLY_ACTION,
      title: getLocalizedMessage(DEFAULT_LOCALE, t('mobile.push_notification_reply.title')),
      textInput: {
        buttonTitle: getLocalizedMessage(DEFAULT_LOCALE, t('mobile.push_notification_reply.button')),
        placeholder: getLocalizedMessage(DEFAULT_LOCALE, t('mobile.push_notification_reply.placeholder')),
      },
    },
  ],
});

/** Texts for notifications that the device shows while the app is closed. */
function createTexts(): Omit<PushTexts, 'reply'> {
  const { formatMessage } = getIntlShape();
  return {
    newMessages: coverTitle(),
    notSent: formatMessage({ id: t('mobile.push_notification_reply.not_sent'), defaultMessage: 'Message not sent' }),
    sessionExpired: formatMessage(SESSION_EXPIRED),
  };
}

const removeDelivered = (serverUrl: string, conversation?: string) =>
  Notifications.removeDelivered(serverUrl, conversation).catch((error) =>
    logError('error on removing notifications', error),
  );

export const PushNotificationsSingleton = new PushNotifications();
