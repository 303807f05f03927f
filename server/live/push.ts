import http from 'node:http';
import https from 'node:https';
import { collapsesThreads } from '@server/channel/read_state';
import type { Chat } from '@server/chat';
import { statusOf } from '@server/user/statuses';
import { General } from '@/constants/general';
import { PostTypes } from '@/constants/post';
import { NOTIFICATION_SUB_TYPE, NOTIFICATION_TYPE } from '@/constants/push_notification';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiPost } from '@/types/post';
import type { ApiSession } from '@/types/session';
import type { ApiUser } from '@/types/user';

type Payload = Record<string, string | undefined>;

/** The statuses in which a user gets notifications, by their setting `push_status`. */
const NOTIFIED: Record<string, readonly string[]> = {
  online: [General.ONLINE, General.AWAY, General.OFFLINE],
  away: [General.AWAY, General.OFFLINE],
  offline: [General.OFFLINE],
};

const PATIENCE_MS = 5000;
/** The push proxy's answer for a device that it can't reach. Nothing is logged then. */
const UNKNOWN_DEVICE = 404;
const THIS_MACHINE = ['localhost', '127.0.0.1'];

/** Notifications are sent one after the other. Otherwise one could arrive after the news that its message was read. */
let sending: Promise<unknown> = Promise.resolve();
let lastComplaint = '';

/** Notifies the devices of all users who want to hear of a post. */
export function pushPost(
  chat: Chat,
  channel: ApiChannel,
  { post, mentioned }: { post: ApiPost; mentioned: ReadonlySet<string> },
) {
  for (const session of devices(chat)) {
    const user = chat.store.users.get(session.user_id);
    const member = chat.store.channelMembers.get(channel.id, session.user_id);
    if (!user || !member || user.id === post.user_id) continue;
    if (wants(chat, user, { member, post, isMentioned: mentioned.has(user.id) })) {
      send(chat, session, { type: NOTIFICATION_TYPE.MESSAGE, ...describe(chat, channel, post) });
    }
  }
}

/** Removes a channel's notifications from the user's other devices, because it was read on one of them. */
export function pushRead(
  chat: Chat,
  { id, user_id }: ApiSession,
  { channelId, rootId }: { channelId: string; rootId?: string },
) {
  const payload = { type: NOTIFICATION_TYPE.CLEAR, channel_id: channelId, root_id: rootId };
  for (const session of devices(chat)) {
    if (session.user_id === user_id && session.id !== id) send(chat, session, payload);
  }
}

/** The sessions with a device that takes notifications. */
const devices = ({ settings, store }: Chat) => {
  const isReached = ({ device_id, props }: ApiSession) => device_id && props?.device_notification_disabled !== 'true';
  return settings.pushProxy ? [...store.sessions.values()].filter(isReached) : [];
};

function wants(
  chat: Chat,
  user: ApiUser,
  { member, post, isMentioned }: { member: ApiChannelMembership; post: ApiPost; isMentioned: boolean },
) {
  const own = user.notify_props ?? {};
  const { mark_unread, push, push_threads } = member.notify_props;
  const isMuted = mark_unread === 'mention';
  const isNotified = NOTIFIED[own.push_status ?? '']?.includes(statusOf(chat, user.id).status);
  if (isMuted || !isNotified || post.type.startsWith(PostTypes.SYSTEM_MESSAGE_PREFIX)) return false;

  const isInThread = post.root_id && collapsesThreads(chat.store, user.id);
  const isFollowing = isInThread && chat.store.threadMembers.get(post.root_id, user.id)?.following;
  if (isInThread && !isFollowing) return false;
  const [here, everywhere] = isInThread ? [push_threads, own.push_threads] : [push, own.push];
  const wish = !here || here === 'default' ? everywhere : here;
  return wish === 'all' || (wish === 'mention' && isMentioned);
}

function describe({ store }: Chat, channel: ApiChannel, post: ApiPost): Payload {
  const { from_webhook, override_icon_url, override_username, use_user_icon } = post.props ?? {};
  const sender = senderName(store, post.user_id);
  const isDirect = channel.type === 'D';
  const text = post.message || 'attached a file';
  return {
    channel_id: channel.id,
    channel_name: isDirect ? sender : channel.display_name,
    team_id: channel.team_id,
    post_id: post.id,
    root_id: post.root_id,
    sender_id: post.user_id,
    sender_name: sender,
    sub_type: post.type === PostTypes.CUSTOM_CALLS ? NOTIFICATION_SUB_TYPE.CALLS : undefined,
    message: isDirect ? text : `${sender}: ${text}`,
    from_webhook: asText(from_webhook),
    override_icon_url: asText(override_icon_url),
    override_username: asText(override_username),
    use_user_icon: asText(use_user_icon),
  };
}

/** Where people see each other's full names, notifications have them, too. */
function senderName({ config, users }: Chat['store'], userId: string) {
  const { first_name, last_name, username } = users.get(userId) ?? {};
  const isByUsername = config.TeammateNameDisplay === General.TEAMMATE_NAME_DISPLAY.SHOW_USERNAME;
  const fullName = isByUsername ? '' : [first_name, last_name].filter(Boolean).join(' ');
  return fullName || `@${username}`;
}

/** A device id begins with the platform: "android_rn-v2:…". */
function send({ settings, store }: Chat, { device_id = '', user_id }: ApiSession, payload: Payload) {
  const [platform, ...id] = device_id.split(':');
  const body = JSON.stringify({
    ...payload,
    ack_id: store.newId(),
    device_id: id.join(':'),
    is_crt_enabled: String(collapsesThreads(store, user_id)),
    platform,
    server_id: store.config.DiagnosticId,
    version: 'v2',
  });
  const { pushProxy = '' } = settings;
  sending = sending.then(() => tellProxy(new URL(pushProxy), body)).catch(complain);
}

/** Doesn't check the certificate of a proxy on this machine: it is for the name by which phones reach the proxy. */
function tellProxy(url: URL, body: string) {
  const options = {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    agent: false,
    rejectUnauthorized: !THIS_MACHINE.includes(url.hostname),
    signal: AbortSignal.timeout(PATIENCE_MS),
  };
  return new Promise<void>((resolve, reject) => {
    const request = (url.protocol === 'https:' ? https : http).request(url, options, (answer) => {
      const { statusCode = 500 } = answer.on('error', reject).resume();
      if (statusCode < 300 || statusCode === UNKNOWN_DEVICE) resolve();
      else reject(new Error(`it answered ${statusCode}`));
    });
    request.on('error', reject).end(body);
  });
}

/** Logs why a notification failed, unless the one before failed for the same reason. */
function complain({ message }: Error) {
  if (message !== lastComplaint) console.error(`A notification didn't reach the push proxy: ${message}`);
  lastComplaint = message;
}

const asText = (value: unknown) => (value === undefined ? undefined : String(value));
