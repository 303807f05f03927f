/** Notifications that the system shows. */
import { conversationOf, DELIVERED_LOCK, OPENED, type PushNotification, REPLY_ACTION } from './notification';
import { changePushSettings, readPushSettings } from './push_settings';

export interface NotificationCategory {
  identifier: string;
  actions: { identifier: string; title: string; textInput?: { buttonTitle: string; placeholder: string } }[];
}

/** Stores the label of the reply field, which some systems show under a message. */
export async function setCategories(categories: NotificationCategory[]) {
  const actions = categories.flatMap((category) => category.actions);
  const reply = actions.find(({ identifier }) => identifier === REPLY_ACTION)?.title;
  if (reply) await changePushSettings(({ texts }) => ({ texts: { ...texts, reply } }));
}

/**
 * Shows a notification, in place of an older one of the same conversation. Does nothing without the person's
 * permission.
 */
export async function present(notification: PushNotification, { sound = true } = {}) {
  const { title, body, payload, isUnsent } = notification;
  const registration = await serviceWorker();
  if (!registration || Notification.permission !== 'granted') return;
  const options = {
    body,
    tag: isUnsent ? crypto.randomUUID() : `${payload.server_url} ${conversationOf(payload) ?? payload.type}`,
    renotify: sound,
    silent: !sound,
    icon: '/icon-192.png',
    data: notification,
    actions: canReply(notification) ? [await replyAction()] : [],
  };
  const fullTitle = [title, await nameAmongSeveral(payload.server_url)].filter(Boolean).join(' · ');
  await navigator.locks.request(DELIVERED_LOCK, () => registration.showNotification(fullTitle, options));
}

/** The server's name, unless it is the only one: channels and people may be called the same on each. */
async function nameAmongSeveral(serverUrl?: string) {
  if (!serverUrl) return undefined;
  const { servers } = await readPushSettings();
  return servers.length > 1 ? servers.find(({ url }) => url === serverUrl)?.name : undefined;
}

export async function getDelivered(): Promise<(PushNotification & { ack_id?: string })[]> {
  return (await shown()).map(({ data }) => ({ ...data, ack_id: data.payload.ack_id }));
}

/** Removes a server's notifications, or only the messages of one of its channels or threads. */
export async function removeDelivered(serverUrl: string, conversation?: string) {
  if (!conversation) await globalThis.caches?.delete(OPENED);
  for (const { data, close } of await shown()) {
    const { payload, isUnsent } = data;
    const meant = !conversation || (!isUnsent && conversationOf(payload) === conversation);
    if (payload.server_url === serverUrl && meant) close();
  }
}

async function shown(): Promise<{ data: PushNotification; close: () => void }[]> {
  const registration = await serviceWorker();
  if (!registration?.getNotifications) return []; // on an iPhone only an installed app has notifications
  const notifications = await navigator.locks.request(DELIVERED_LOCK, () => registration.getNotifications());
  return notifications
    .filter(({ data }) => data?.payload)
    .map((notification) => ({ data: notification.data, close: () => notification.close() }));
}

const replyAction = async () => ({ action: REPLY_ACTION, type: 'text', title: (await readPushSettings()).texts.reply });

const canReply = ({ payload, isConcealed, isUnsent }: PushNotification) =>
  !isConcealed && !isUnsent && payload.type === 'message' && Boolean(payload.server_url && payload.channel_id);

/** The service worker has its registration as a global, a page asks for it. */
const serviceWorker = async (): Promise<ServiceWorkerRegistration | undefined> =>
  Reflect.get(globalThis, 'registration') ?? globalThis.navigator?.serviceWorker?.getRegistration();
