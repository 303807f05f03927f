/** Notifications that the system shows. */
import { covered } from './arrival';
import { handOverReplies } from './kept_replies';
import { conversationOf, DELIVERED_LOCK, OPENED, type PushNotification, REPLY_ACTION } from './notification';
import { changePushSettings, type PushServer, readPushSettings } from './push_settings';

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
  const registration = await serviceWorker();
  if (!registration || Notification.permission !== 'granted') return;
  const { title, options } = await describe(notification, { sound });
  await navigator.locks.request(DELIVERED_LOCK, () => registration.showNotification(title, options));
}

async function describe(notification: PushNotification, { sound }: { sound: boolean }) {
  const { title, body, payload, isConcealed, isUnsent } = notification;
  const options = {
    body: isConcealed ? '' : body,
    tag: isUnsent ? crypto.randomUUID() : `${payload.server_url} ${conversationOf(payload) ?? payload.type}`,
    renotify: sound,
    silent: !sound,
    icon: '/icon-192.png',
    data: notification,
    actions: canReply(notification) ? [await replyAction()] : [],
  };
  return { title: [title, await nameAmongSeveral(payload.server_url)].filter(Boolean).join(' · '), options };
}

/** The server's name, unless it is the only one: channels and people may be called the same on each. */
async function nameAmongSeveral(serverUrl?: string) {
  if (!serverUrl) return undefined;
  const { servers } = await readPushSettings();
  return servers.length > 1 ? servers.find(({ url }) => url === serverUrl)?.name : undefined;
}

export async function getDelivered(): Promise<(PushNotification & { ack_id?: string })[]> {
  const delivered = await withShown((shown) => shown.map(({ data }): PushNotification => data));
  return (delivered ?? []).map((notification) => ({ ...notification, ack_id: notification.payload.ack_id }));
}

/**
 * Removes a server's notifications and the replies that couldn't be sent, or only the messages of one of its channels or
 * threads.
 */
export async function removeDelivered(serverUrl: string, conversation?: string) {
  if (!conversation) {
    await globalThis.caches?.delete(OPENED);
    await handOverReplies(serverUrl, async () => true);
  }
  await withShown((shown) => {
    for (const notification of shown) {
      const { payload, isUnsent }: PushNotification = notification.data;
      const meant = !conversation || (!isUnsent && conversationOf(payload) === conversation);
      if (payload.server_url === serverUrl && meant) notification.close();
    }
  });
}

/** Takes text and reply field from the messages that were shown before their server got its `cover`. Makes no sound. */
export const coverDelivered = (servers: PushServer[]) =>
  withShown(async (shown, registration) => {
    for (const { data, tag } of shown) {
      const hidden = covered(data, servers.find(({ url }) => url === data.payload.server_url)?.cover);
      if (hidden === data || data.isConcealed) continue;
      const { title, options } = await describe(hidden, { sound: false });
      await registration.showNotification(title, { ...options, tag });
    }
  });

/** Nothing else shows or removes notifications until `work` has ended. */
async function withShown<Result>(
  work: (shown: Notification[], registration: ServiceWorkerRegistration) => Result,
): Promise<Awaited<Result> | undefined> {
  const registration = await serviceWorker();
  if (!registration?.getNotifications) return undefined; // on an iPhone only an installed app has notifications
  return navigator.locks.request(DELIVERED_LOCK, async () => {
    const all = await registration.getNotifications();
    const shown = all.filter(({ data }) => data?.payload);
    return await work(shown, registration);
  });
}

const replyAction = async () => ({ action: REPLY_ACTION, type: 'text', title: (await readPushSettings()).texts.reply });

const canReply = ({ payload, isConcealed, isUnsent }: PushNotification) =>
  !isConcealed && !isUnsent && payload.type === 'message' && Boolean(payload.server_url && payload.channel_id);

/** The service worker has its registration as a global, a page asks for it. */
const serviceWorker = async (): Promise<ServiceWorkerRegistration | undefined> =>
  Reflect.get(globalThis, 'registration') ?? globalThis.navigator?.serviceWorker?.getRegistration();
