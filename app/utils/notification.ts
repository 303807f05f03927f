import type { PushNotification } from '@platform/notifications/notification';
import { Events, PushNotification as Push } from '@/constants';
import type { NotificationErrorKind } from '@/constants/events';
import { NOTIFICATION_SUB_TYPE } from '@/constants/push_notification';
import type { ApiCategory } from '@/types/category';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiPostList } from '@/types/post';
import type { ApiTeam, ApiTeamMembership } from '@/types/team';
import type { ApiThread } from '@/types/thread';
import type { ApiUser } from '@/types/user';
import { DeviceEvents } from '@/utils/device_events';

const PAYLOAD_FIELDS = [
  'ack_id',
  'channel_id',
  'channel_name',
  'from_webhook',
  'override_icon_url',
  'override_username',
  'post_id',
  'root_id',
  'sender_id',
  'sender_name',
  'server_id',
  'server_url',
  'team_id',
  'type',
  'sub_type',
  'use_user_icon',
  'version',
] as const;

interface NotificationPayload extends Partial<Record<(typeof PAYLOAD_FIELDS)[number], string>> {
  identifier?: string;
  message?: string;
  isCRTEnabled?: boolean;
  data?: NotificationData;
}

/** Records that a notification brings along, so that its message can be shown before the server has answered. */
export interface NotificationData {
  posts?: ApiPostList;
  users?: ApiUser[];
  channel?: ApiChannel;
  myChannel?: ApiChannelMembership;
  team?: ApiTeam;
  myTeam?: ApiTeamMembership;
  threads?: ApiThread[];
  categories?: { categories?: ApiCategory[] };
  /** Not empty if the channel has just been added to the channel list. */
  categoryChannels?: unknown[];
}

/** A push notification as the rest of the app reads it. */
export interface ReceivedNotification extends Omit<Partial<PushNotification>, 'payload'> {
  payload?: NotificationPayload;
  /** Whether the person tapped the notification. */
  userInteraction?: boolean;
  foreground?: boolean;
}

const ERROR_DELAY_MS = 500;

export function convertToNotificationData(
  notification: Partial<PushNotification>,
  { tapped = true }: { tapped?: boolean } = {},
): ReceivedNotification {
  const { payload: sent, ...others } = notification;
  if (!sent) return others;
  const isMessage = sent.type === Push.NOTIFICATION_TYPE.MESSAGE;
  const payload: NotificationPayload = {
    ...Object.fromEntries(PAYLOAD_FIELDS.map((field) => [field, textOf(sent[field])])),
    data: typeof sent.data === 'object' ? (sent.data ?? undefined) : undefined,
    identifier: sent.identifier || notification.identifier,
    message: isMessage ? sent.message || notification.body : textOf(sent.body),
    isCRTEnabled:
      typeof sent.is_crt_enabled === 'string' ? sent.is_crt_enabled === 'true' : Boolean(sent.is_crt_enabled),
  };
  return { ...others, payload, userInteraction: tapped, foreground: false };
}

const INVITATION = /^(?:You've been invited to a call|\u200b.* is inviting you to a call)$/;

/** Whether the notification tells of an incoming call. The app shows and rings for calls itself. */
export const isCallsStartedMessage = (payload?: Pick<NotificationPayload, 'message' | 'sub_type'>): boolean =>
  payload?.sub_type === NOTIFICATION_SUB_TYPE.CALLS || INVITATION.test(payload?.message ?? '');

/** Emits `NOTIFICATION_ERROR` after a moment, since the home screen, which listens to it, may still be opening. */
export function emitNotificationError(kind: NotificationErrorKind) {
  setTimeout(() => DeviceEvents.emit(Events.NOTIFICATION_ERROR, kind), ERROR_DELAY_MS);
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined);
