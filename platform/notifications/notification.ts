/** What the chat server sends. The platform reads these fields; the app knows the others. */
export interface PushPayload {
  [field: string]: unknown;
  /** "message", "session" or "clear" */
  type?: string;
  /** The sending id that it went to. */
  device_id?: string;
  /** Set on arrival, by that id. */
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

/** A field that should be a text and isn't counts as absent. */
export function readPayload(sent: object): PushPayload {
  const fields = Object.entries(sent);
  return Object.fromEntries(fields.filter(([name, value]) => typeof value === 'string' || !TEXTS.includes(name)));
}

export interface PushNotification {
  identifier: string;
  title: string;
  body: string;
  payload: PushPayload;
  /** It tells nothing of its message, and can't be answered. */
  isConcealed?: boolean;
  /** It holds a reply that didn't get through. */
  isUnsent?: boolean;
}

/** From the service worker to the app's window. */
export interface TapMessage {
  tapped: PushNotification;
}

/** Where the service worker leaves the notification that opened the app, and the address that it opens. */
export const OPENED = '/notification';

/** Held to show a notification and to list them: Chromium forgets one that is on its way while they are listed. */
export const DELIVERED_LOCK = 'delivered notifications';

export const REPLY_ACTION = 'REPLY_ACTION';

/** Where a notification belongs: to its thread if the person reads threads apart, else to its channel. */
export function conversationOf({ channel_id, root_id, is_crt_enabled }: PushPayload) {
  return root_id && (is_crt_enabled === true || is_crt_enabled === 'true') ? root_id : channel_id;
}
