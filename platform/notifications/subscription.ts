/** Web Push: how the host reaches this device while the app is closed or frozen. */
import { readNotificationPermission } from '@platform/permissions/notification_permission';
import { sendingId } from './device_id';
import { askHost } from './push';
import { readPushSettings } from './push_settings';

/** Milliseconds to wait for an answer: a browser that can't reach its push service never gives one. */
const PATIENCE_MS = 30_000;
const RETRY_MS = 30_000;

let renewing: Promise<unknown> = Promise.resolve();
/** What `renew` has told the host since this window connected to it. */
let told: string | undefined;
let nextTry: ReturnType<typeof setTimeout> | undefined;

/**
 * Tells the host which servers may send Web Push, or ends the subscription when there are none or the permission is
 * missing. Calls follow one another. While no chat server confirms a session, it is tried again: after a new login, the
 * page may still have its stream, and so no reason to ask.
 */
export function renewSubscription(): Promise<void> {
  clearTimeout(nextTry);
  const renewal = renewing.then(renew);
  renewing = renewal.catch((error) => {
    if (error instanceof AggregateError) nextTry = setTimeout(() => renewSubscription().catch(() => {}), RETRY_MS);
  });
  return renewal;
}

/** Tells the host everything again, since it may have lost the subscription, or missed a logout. */
export function repeatSubscription(): Promise<void> {
  renewing = renewing.then(() => {
    told = undefined;
  });
  return renewSubscription();
}

async function renew() {
  if (!globalThis.PushManager || !globalThis.Notification) return;
  const senders = readNotificationPermission() === 'granted' ? await listSenders() : [];
  const news = JSON.stringify(senders);
  if (news === told) return;
  told = undefined;
  await (senders.length ? subscribe(senders) : unsubscribe());
  told = news;
}

async function listSenders() {
  const { servers, reminders } = await readPushSettings();
  const ahead = reminders.filter(({ dueAt }) => dueAt > Date.now());
  return Promise.all(
    servers.map(async ({ url }) => ({
      id: await sendingId(url),
      remindAt: ahead.find(({ serverUrl }) => serverUrl === url)?.dueAt,
    })),
  );
}

async function subscribe(senders: object[]) {
  const key = await (await tellHost('GET', 'key')).arrayBuffer();
  if (!key.byteLength) return;
  const subscription = await inTime(subscriptionFor(key));
  await tellHost('PUT', 'subscription', JSON.stringify({ ...subscription.toJSON(), senders }));
}

/** A subscription that was made for another key is of no use: the host has lost that key. */
async function subscriptionFor(key: ArrayBuffer) {
  const { pushManager } = ownRegistration() ?? (await navigator.serviceWorker.ready);
  const known = await pushManager.getSubscription();
  if (known && asText(known.options.applicationServerKey) === asText(key)) return known;
  await known?.unsubscribe();
  return pushManager.subscribe({ userVisibleOnly: true, applicationServerKey: key });
}

/** Either of the two ends the subscription, so both are tried even if one fails. */
const unsubscribe = () => Promise.all([tellHost('DELETE', 'subscription'), inTime(leavePushService())]);

async function leavePushService() {
  const registration = ownRegistration() ?? (await navigator.serviceWorker.getRegistration());
  await (await registration?.pushManager.getSubscription())?.unsubscribe();
}

/** The service worker has its registration as a global. */
const ownRegistration = (): ServiceWorkerRegistration | undefined => Reflect.get(globalThis, 'registration');

const tellHost = (method: string, path: string, body?: string) =>
  askHost(path, { method, body, signal: AbortSignal.timeout(PATIENCE_MS) });

const inTime = <T>(answer: Promise<T>) =>
  new Promise<T>((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('The push service didn’t answer')), PATIENCE_MS);
    answer.then(resolve, reject).finally(() => clearTimeout(timer));
  });

const asText = (key: ArrayBuffer | null) => String(new Uint8Array(key ?? new ArrayBuffer(0)));
