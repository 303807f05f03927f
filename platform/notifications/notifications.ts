import { displayName } from '@platform/device/application';
import { check, request } from '@platform/permissions/permissions';
import { AppState } from '@platform/react_native/app_state';
import { getDelivered, present, removeDelivered, setCategories } from './delivered';
import { conversationOf, OPENED, type PushNotification, type PushPayload, type TapMessage } from './notification';
import { deviceToken, listenForPush } from './push';

export interface Presentation {
  alert: boolean;
  sound: boolean;
  badge: boolean;
}

interface Events {
  opened: [notification: PushNotification, completion: () => void];
  receivedInForeground: [notification: PushNotification, completion: (presentation: Presentation) => void];
  receivedInBackground: [notification: PushNotification, completion: () => void];
  registered: [{ deviceToken: string }];
  registrationFailed: [error: unknown];
  registrationDenied: [];
}
type Listeners = { [Name in keyof Events]: Set<(...values: Events[Name]) => void> };

const SHOWN = ['message', 'session'];
const PRESS = ['pointerup', 'keydown'];

const listeners: Listeners = {
  opened: new Set(),
  receivedInForeground: new Set(),
  receivedInBackground: new Set(),
  registered: new Set(),
  registrationFailed: new Set(),
  registrationDenied: new Set(),
};
let findServer = async (_serverId: string): Promise<string | undefined> => undefined;
let findCover = async (_serverUrl?: string): Promise<string | undefined> => undefined;
let stopListening: (() => void) | undefined;
let watchingTaps = false;

/** Messages arrive while a window of the app runs, and in one window alone: the newest that has registered. */
export const Notifications = {
  addListener<Name extends keyof Events>(name: Name, listener: (...values: Events[Name]) => void) {
    watchTaps();
    listeners[name].add(listener);
    return { remove: () => void listeners[name].delete(listener) };
  },

  isRegistered: async () => (await check('notifications')) === 'granted',

  /** Doesn't wait for the answer: a browser lets the question stand open, and may want a press before it. */
  async requestPermission(_wanted?: Presentation) {
    if ((await check('notifications')) !== 'denied') return;
    if (navigator.userActivation?.isActive !== false) void askPermission();
    else for (const press of PRESS) window.addEventListener(press, askPermission, { once: true });
  },

  /** Tells the device's token. Works without the permission too: then messages only show inside the app. */
  async register() {
    try {
      const token = await deviceToken();
      stopListening ??= listenForPush(receive, () => {
        stopListening = undefined;
      });
      emit('registered', { deviceToken: token });
    } catch (error) {
      emit('registrationFailed', error);
    }
  },

  /** Names the server of messages that carry its identifier alone. */
  setServerLookup(lookup: typeof findServer) {
    findServer = lookup;
  },

  /** Names the title that the system shows in place of a server's messages, for servers whose messages it mustn't show. */
  setCoverLookup(lookup: typeof findCover) {
    findCover = lookup;
  },

  /** The notification whose tap opened this window, once. */
  async getInitialNotification(): Promise<PushNotification | null> {
    if (globalThis.location?.pathname !== OPENED) return null;
    history.replaceState(history.state, '', '/');
    const cache = await caches.open(OPENED);
    const notification = await cache.match(OPENED);
    await caches.delete(OPENED);
    return notification ? notification.json() : null;
  },

  getDelivered,
  removeDelivered,
  setCategories,

  /** A closed page can't remind of anything, so nothing is scheduled: 0. */
  schedule: (_notification: { [field: string]: unknown; fireDate?: number | string }) => 0,
  cancel: (_id: number) => {},

  /** The number on the app's icon; 0 takes it away. */
  async setBadge(count: number) {
    await (count ? navigator.setAppBadge?.(count) : navigator.clearAppBadge?.());
  },

  reset() {
    stopListening?.();
    findServer = async () => undefined;
    findCover = async () => undefined;
    for (const all of Object.values(listeners)) all.clear();
  },
};

async function askPermission() {
  for (const press of PRESS) window.removeEventListener(press, askPermission);
  if ((await request('notifications')) !== 'granted') emit('registrationDenied');
}

async function receive(sent: PushPayload) {
  const notification = await asNotification(sent);
  const { payload } = notification;
  const { type = '', server_url } = payload;
  if (type === 'clear' && server_url) await removeDelivered(server_url, conversationOf(payload));
  if (AppState.currentState !== 'background') {
    emit('receivedInForeground', notification, ({ alert, sound }) => alert && void show(notification, { sound }));
    return;
  }
  emit('receivedInBackground', notification, () => {});
  if (SHOWN.includes(type)) await show(notification);
}

async function show(notification: PushNotification, options?: { sound: boolean }) {
  const { type, server_url } = notification.payload;
  const title = type === 'message' && (await findCover(server_url));
  await present(title ? { ...notification, title, body: '', isConcealed: true } : notification, options);
}

async function asNotification(sent: PushPayload): Promise<PushNotification> {
  const { server_id, server_url = server_id && (await findServer(server_id)) } = sent;
  return {
    identifier: sent.identifier ?? sent.ack_id ?? crypto.randomUUID(),
    title: sent.channel_name || displayName,
    body: sent.message ?? '',
    payload: server_url ? { ...sent, server_url } : sent,
  };
}

/** The service worker hears of taps. */
function watchTaps() {
  if (watchingTaps || !globalThis.navigator?.serviceWorker) return;
  watchingTaps = true;
  navigator.serviceWorker.addEventListener('message', ({ data }: MessageEvent<Partial<TapMessage>>) => {
    if (data?.tapped) emit('opened', data.tapped, () => {});
  });
}

function emit<Name extends keyof Events>(name: Name, ...values: Events[Name]) {
  for (const listener of [...listeners[name]]) listener(...values);
}
