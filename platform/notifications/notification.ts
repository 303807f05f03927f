/** Whether the system shows a kind of message. Only those go by Web Push. */
const SHOWS = { message: true, session: true, clear: false };
export type PushKind = keyof typeof SHOWS;

export const isShown = (type: unknown): boolean =>
  Object.entries(SHOWS).some(([kind, shows]) => shows && kind === type);

/** What the chat server sends. The platform reads these fields; the app knows the others. */
export interface PushPayload {
  [field: string]: unknown;
  /** A `PushKind`, unless the server knows others. */
  type?: string;
  /** The sending id that the message went to. */
  device_id?: string;
  /** Set on arrival. `device_id` tells which server it is. */
  server_url?: string;
  channel_id?: string;
  channel_name?: string;
  root_id?: string;
  message?: string;
  ack_id?: string;
  identifier?: string;
  is_crt_enabled?: string | boolean;
}

const TEXTS = ['type', 'device_id', 'channel_id', 'channel_name', 'root_id', 'message', 'ack_id', 'identifier'];

/** Leaves out the fields that should be texts and aren't, or are blank. */
export function readPayload(sent: object): PushPayload {
  const isText = (value: unknown) => typeof value === 'string' && value.trim() !== '';
  return Object.fromEntries(Object.entries(sent).filter(([name, value]) => isText(value) || !TEXTS.includes(name)));
}

export interface PushNotification {
  identifier: string;
  title: string;
  body: string;
  payload: PushPayload;
  /** It hides its message, and can't be answered. */
  isConcealed?: boolean;
  /** Its text is a reply of the person that couldn't be sent. */
  isUnsent?: boolean;
  /** The reply is among the kept ones, which the app takes from there. */
  isKept?: boolean;
}

/** A message from the service worker to the app's window, which answers through the port that comes with it. */
export interface TapMessage {
  tapped: PushNotification;
}

/** The address at which the app opens the notification that is left in a cache of this name. */
export const OPENED = '/notification';

/** Leaves a tapped notification for the next page that begins at `OPENED`. */
export async function leaveTap(tapped: PushNotification): Promise<void> {
  const cache = await caches.open(OPENED);
  await cache.put(OPENED, Response.json(tapped));
}

/**
 * The lock to hold while showing a notification and while listing them: Chromium forgets a notification that is being
 * shown while others are listed.
 */
export const DELIVERED_LOCK = 'delivered notifications';

export const REPLY_ACTION = 'REPLY_ACTION';

/** Where a notification belongs: to its thread if the person reads threads apart, else to its channel. */
export function conversationOf({ channel_id, root_id, is_crt_enabled }: PushPayload) {
  return root_id && (is_crt_enabled === true || is_crt_enabled === 'true') ? root_id : channel_id;
}
