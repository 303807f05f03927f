/** Notifications that the system shows. */
import { conversationOf, DELIVERED_LOCK, type PushNotification, REPLY_ACTION } from './notification';

export interface NotificationCategory {
  identifier: string;
  actions: { identifier: string; title: string; textInput?: { buttonTitle: string; placeholder: string } }[];
}

let replyTitle = 'Reply';

/** Names the reply field, which systems show under a message where they have one. */
export function setCategories(categories: NotificationCategory[]) {
  const actions = categories.flatMap((category) => category.actions);
  replyTitle = actions.find(({ identifier }) => identifier === REPLY_ACTION)?.title || replyTitle;
}

/** Takes the place of an older one of the same conversation. Shows nothing without the person's permission. */
export async function present(notification: PushNotification, { sound = true } = {}) {
  const { title, body, payload } = notification;
  const registration = await serviceWorker();
  if (!registration || Notification.permission !== 'granted') return;
  const options = {
    body,
    tag: `${payload.server_url} ${conversationOf(payload) ?? payload.type}`,
    renotify: sound,
    silent: !sound,
    icon: '/icon-192.png',
    data: notification,
    actions: canReply(notification) ? [{ action: REPLY_ACTION, type: 'text', title: replyTitle }] : [],
  };
  await navigator.locks.request(DELIVERED_LOCK, () => registration.showNotification(title, options));
}

export async function getDelivered(): Promise<(PushNotification & { ack_id?: string })[]> {
  return (await shown()).map(({ data }) => ({ ...data, ack_id: data.payload.ack_id }));
}

/** Those of a server, or only those of one of its channels or threads. */
export async function removeDelivered(serverUrl: string, conversation?: string) {
  for (const { data, close } of await shown()) {
    const { payload } = data;
    const meant = !conversation || conversationOf(payload) === conversation;
    if (payload.server_url === serverUrl && meant) close();
  }
}

async function shown(): Promise<{ data: PushNotification; close: () => void }[]> {
  const registration = await serviceWorker();
  if (!registration?.getNotifications) return []; // an iPhone's tab has none
  const notifications = await navigator.locks.request(DELIVERED_LOCK, () => registration.getNotifications());
  return notifications.map((notification) => ({ data: notification.data, close: () => notification.close() }));
}

const canReply = ({ payload, isConcealed }: PushNotification) =>
  !isConcealed && payload.type === 'message' && Boolean(payload.server_url && payload.channel_id);

const serviceWorker = async () => globalThis.navigator?.serviceWorker?.getRegistration();
