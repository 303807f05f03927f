import { getSignInName, nameSignIn } from '@platform/credentials/credentials';
import { readNotificationPermission } from '@platform/permissions/notification_permission';
import { request } from '@platform/permissions/permissions';
import { AppState } from '@platform/react_native/app_state';
import { ErrorUtils } from '@platform/react_native/error_utils';
import { asNotification, covered } from './arrival';
import {
  coverDelivered,
  getDelivered,
  type NotificationCategory,
  present,
  removeDelivered,
  setCategories,
} from './delivered';
import { deviceToken, serverMark } from './device_id';
import {
  conversationOf,
  isShown,
  leaveTap,
  OPENED,
  type PushNotification,
  type PushPayload,
  type TapMessage,
} from './notification';
import { listenForPush } from './push';
import { changePushSettings, type PushServer, type PushSettings, type PushTexts } from './push_settings';
import { renewSubscription, repeatSubscription } from './subscription';

export interface Presentation {
  alert: boolean;
  sound: boolean;
  badge: boolean;
}

/** Tells that a server's session has ended. */
interface SessionReminder {
  fireDate: number | string;
  title: string;
  body: string;
  server_url?: string;
}

interface Events {
  opened: [notification: PushNotification, completion: () => void];
  receivedInForeground: [notification: PushNotification, completion: (presentation: Presentation) => void];
  receivedInBackground: [notification: PushNotification, completion: () => void];
  registered: [{ deviceToken: string }];
  registrationFailed: [error: unknown];
  registrationDenied: [];
  /** The person has allowed notifications, or has taken that back. */
  permissionChanged: [];
}
type Listeners = { [Name in keyof Events]: Set<(...values: Events[Name]) => void> };

const listeners: Listeners = {
  opened: new Set(),
  receivedInForeground: new Set(),
  receivedInBackground: new Set(),
  registered: new Set(),
  registrationFailed: new Set(),
  registrationDenied: new Set(),
  permissionChanged: new Set(),
};
let findCover = async (_serverUrl?: string): Promise<string | undefined> => undefined;
let stopListening: (() => void) | undefined;
let watchingTaps = false;
let leaving = Promise.resolve();
let knownPermission: NotificationPermission | undefined;
let lastReminderId = 0;

/**
 * Messages arrive in one window alone, the newest that has registered. While no window runs, the service worker shows
 * them.
 */
export const Notifications = {
  addListener<Name extends keyof Events>(name: Name, listener: (...values: Events[Name]) => void) {
    watchTaps();
    if (name === 'permissionChanged') watchPermission();
    listeners[name].add(listener);
    return { remove: () => void listeners[name].delete(listener) };
  },

  /**
   * Lets the browser ask the person. Call it from a press that says what it is about: an iPhone asks at no other time,
   * and who is asked out of the blue says "Block", which the browser remembers for good.
   */
  async requestPermission() {
    if ((await request('notifications')) !== 'granted') emit('registrationDenied');
    notePermission();
  },

  /**
   * Begins to receive messages, and emits "registered" with the device's token. Works without the permission too: then
   * messages only show inside the app.
   */
  async register() {
    try {
      const token = await deviceToken();
      stopListening ??= listenForPush({
        onPush: (payload) => receive(payload).catch(reportLostMessage),
        onConnect: () => void repeatSubscription().catch(reportFailure),
        onEnd: () => {
          stopListening = undefined;
        },
      });
      emit('registered', { deviceToken: token });
    } catch (error) {
      emit('registrationFailed', error);
    }
  },

  /** The part of a sending id that follows the device's token. It tells for which sign-in a message was sent. */
  serverMark,

  /**
   * Gives a server a new mark, and removes its notifications: what was sent for an earlier sign-in may be meant for
   * somebody else. Returns a function that restores the earlier mark, for when the sign-in fails.
   */
  async beginSignIn(serverUrl: string) {
    const earlier = await getSignInName(serverUrl);
    const setName = (name: string | undefined) => {
      nameSignIn(serverUrl, name).catch(reportFailure); // it counts from now on, even before it is stored
      renewSubscription().catch(reportFailure);
    };
    setName(crypto.randomUUID());
    removeDelivered(serverUrl).catch(reportFailure);
    return () => setName(earlier);
  },

  /**
   * Sets the servers whose messages are to reach the device while the app is closed. Their covers also hide what the
   * system shows already.
   */
  setServers(servers: PushServer[]) {
    const isKept = ({ serverUrl }: { serverUrl: string }) => servers.some(({ url }) => url === serverUrl);
    settle(({ reminders }) => ({ servers, reminders: reminders.filter(isKept) }));
    coverDelivered(servers).catch(reportFailure);
  },

  setTexts(texts: Partial<PushTexts>) {
    changePushSettings((settings) => ({ texts: { ...settings.texts, ...texts } })).catch(reportFailure);
  },

  /** Sets the function that gives a title to show in place of a server's messages, if they mustn't be shown. */
  setCoverLookup(lookup: typeof findCover) {
    findCover = lookup;
  },

  /**
   * Keeps a tap that comes before "opened" has a listener, also for the page that follows this one by a reload. Must be
   * called while the page loads.
   */
  watchTaps,

  /** The notification whose tap opened this window or came while it was starting. Given only once. */
  async getInitialNotification(): Promise<PushNotification | null> {
    await leaving;
    if (globalThis.location?.pathname !== OPENED) return null;
    history.replaceState(history.state, '', '/');
    const cache = await caches.open(OPENED);
    const notification = await cache.match(OPENED);
    await caches.delete(OPENED);
    return notification?.json() ?? null;
  },

  getDelivered,
  removeDelivered,
  setCategories: (categories: NotificationCategory[]) => void setCategories(categories).catch(reportFailure),

  /**
   * Schedules the reminder that a server's session has ended, in place of an earlier one. The host learns the time, and
   * pushes it then. Gives the reminder's id, or 0 without a server.
   */
  schedule({ fireDate, title, body, server_url: serverUrl }: SessionReminder): number {
    if (!serverUrl) return 0;
    lastReminderId = Math.max(lastReminderId + 1, Date.now()); // differs from the ids of earlier starts
    const reminder = { id: lastReminderId, serverUrl, dueAt: new Date(fireDate).getTime(), title, body };
    settle(({ reminders }) => ({ reminders: [...reminders.filter((one) => one.serverUrl !== serverUrl), reminder] }));
    return reminder.id;
  },

  cancel(id: number) {
    settle(({ reminders }) => ({ reminders: reminders.filter((reminder) => reminder.id !== id) }));
  },

  /** The number on the app's icon; 0 takes it away. */
  async setBadge(count: number) {
    await (count ? navigator.setAppBadge?.(count) : navigator.clearAppBadge?.());
  },

  reset() {
    stopListening?.();
    findCover = async () => undefined;
    for (const all of Object.values(listeners)) all.clear();
  },
};

/**
 * The permission can also be changed in the browser's settings, and not every browser tells of that. So it is read
 * again whenever the page comes back.
 */
function watchPermission() {
  if (knownPermission || !globalThis.Notification) return;
  knownPermission = readNotificationPermission();
  document.addEventListener('visibilitychange', notePermission);
  navigator.permissions?.query({ name: 'notifications' }).then(
    (status) => {
      status.addEventListener('change', notePermission);
      notePermission(); // the answer takes a moment, in which the person may have allowed notifications
    },
    () => {},
  );
}

/** Who takes the permission back ends the browser's subscription, also if the page is hidden until it is given again. */
function notePermission({ type }: Partial<Event> = {}) {
  const permission = readNotificationPermission();
  if (knownPermission === permission && type !== 'change') return;
  knownPermission = permission;
  emit('permissionChanged');
  repeatSubscription().catch(reportFailure);
}

/**
 * Changes the settings and tells the host, without waiting for it. If the host is away, `repeatSubscription` tells it
 * later.
 */
function settle(change: (settings: PushSettings) => Partial<PushSettings>) {
  changePushSettings(change).then(renewSubscription).catch(reportFailure);
}

const reportFailure = (error: unknown) => emit('registrationFailed', error);

/**
 * Reports a message that failed. Never as fatal, or a server could stop the app with a message that the system refuses
 * to show.
 */
function reportLostMessage(error: unknown) {
  const isFatal = false;
  ErrorUtils.getGlobalHandler()(error, isFatal);
}

/**
 * Hands a message to the app and shows it. A message of the type "clear" removes the notifications of its conversation
 * instead. A message that the push proxy couldn't verify goes to the app alone, which logs it.
 */
async function receive(sent: PushPayload) {
  const notification = await asNotification(sent);
  if (!notification) return;
  const { payload } = notification;
  const { type, server_url } = payload;
  const isVerified = payload.verified !== 'false';
  if (isVerified && type === 'clear' && server_url) await removeDelivered(server_url, conversationOf(payload));
  if (AppState.currentState !== 'background') {
    emit('receivedInForeground', notification, ({ alert, sound }) => alert && void show(notification, { sound }));
    return;
  }
  emit('receivedInBackground', notification, () => {});
  if (isVerified && isShown(type)) await show(notification);
}

async function show(notification: PushNotification, options?: { sound: boolean }) {
  await present(covered(notification, await findCover(notification.payload.server_url)), options);
}

/** The service worker hears of taps, and passes them on to this page. */
function watchTaps() {
  if (watchingTaps || !globalThis.navigator?.serviceWorker) return;
  watchingTaps = true;
  navigator.serviceWorker.addEventListener('message', ({ data, ports }: MessageEvent<Partial<TapMessage>>) => {
    if (!data?.tapped) return;
    ports[0]?.postMessage('taken');
    if (listeners.opened.size) emit('opened', data.tapped, () => {});
    else leaving = leaveForStart(data.tapped).catch(reportFailure);
  });
}

async function leaveForStart(tapped: PushNotification) {
  await leaveTap(tapped);
  history.replaceState(history.state, '', OPENED);
}

function emit<Name extends keyof Events>(name: Name, ...values: Events[Name]) {
  for (const listener of [...listeners[name]]) listener(...values);
}
