import { trueNow } from '@platform/device/clock';
import type { IntlShape, MessageDescriptor } from 'react-intl';
import { Alert } from 'react-native';
import { General, Permissions, Preferences } from '@/constants';
import { Ringtone } from '@/constants/calls';
import type { UserModel } from '@/database/models/user';
import { DEFAULT_LOCALE } from '@/i18n/locale';
import { getLocalizedMessage, t } from '@/i18n/messages';
import type { ApiUser, UserCustomStatus, UserNotifyProps, UserTimezone } from '@/types/user';
import { CJK } from '@/utils/markdown/word_patterns';
import { inOneLine } from '@/utils/text/characters';
import { collator } from '@/utils/text/collator';
import { searchForm } from '@/utils/text/latinise';
import { toTitleCase } from '@/utils/text/text';
import { ensureNumber, ensureString, readTexts, secureGetFromRecord } from '@/utils/values';

/** A user from the store or from the server. */
type User = UserModel | ApiUser;
type Named =
  | Pick<UserModel, 'username' | 'nickname' | 'firstName' | 'lastName'>
  | Pick<ApiUser, 'username' | 'nickname' | 'first_name' | 'last_name'>;

export function getFullName(user: Named): string {
  const names = 'lastName' in user ? [user.firstName, user.lastName] : [user.first_name, user.last_name];
  return names.filter(Boolean).join(' ');
}

interface DisplayUsernameOptions {
  locale?: string;
  teammateNameDisplay?: string;
  useFallbackUsername?: boolean;
}

/** The name to show for a user. Without a user it is "Someone" or, without `useFallbackUsername`, "". */
export function displayUsername(
  user: Named | null | undefined,
  { locale, teammateNameDisplay, useFallbackUsername = true }: DisplayUsernameOptions = {},
): string {
  if (!user) {
    return useFallbackUsername
      ? getLocalizedMessage(locale || DEFAULT_LOCALE, t('channel_loader.someone'), 'Someone')
      : '';
  }
  const name = inOneLine(preferredName(user, teammateNameDisplay));
  return name.trim() ? name : user.username;
}

interface DisplayGroupMessageNameOptions {
  locale?: string;
  teammateNameDisplay?: string;
  excludeUserId?: string;
}

export function displayGroupMessageName(
  users: readonly (Named & { id: string })[],
  { locale, teammateNameDisplay, excludeUserId }: DisplayGroupMessageNameOptions = {},
): string {
  return users
    .filter(({ id }) => id !== excludeUserId)
    .map((user) => displayUsername(user, { locale, teammateNameDisplay, useFallbackUsername: false }) || user.username)
    .sort(collator(locale || DEFAULT_LOCALE).compare)
    .join(', ')
    .trim();
}

/** The id of the other member of a direct message. In a message to oneself it is the user's own id. */
export function getUserIdFromChannelName(userId: string, channelName: string): string {
  const [first = '', second = ''] = channelName.split('__');
  return first === userId ? second : first;
}

/**
 * The endings by which a name can be found as well: "a.b" has "a.b", ".b" and "b", but "a b" only "a b" and "b".
 * @public
 */
export function getSuggestionsSplitBy(term: string, separator: string): string[] {
  const parts = term.split(separator);
  return parts.flatMap((_, start) => {
    const ending = parts.slice(start).join(separator);
    return start && separator !== ' ' ? [separator + ending, ending] : [ending];
  });
}

/** As `getSuggestionsSplitBy`, by each of the separators in turn. Gives each ending once. @public */
export const getSuggestionsSplitByMultiple = (term: string, separators: readonly string[]): string[] => [
  ...new Set(separators.flatMap((separator) => getSuggestionsSplitBy(term, separator))),
];

/** Finds users by any part of their names or their e-mail address. An "@" at the beginning of the term is ignored. */
export function filterProfilesMatchingTerm<U extends Partial<ApiUser>>(
  users: readonly (U | null | undefined)[],
  term: string,
): U[] {
  // East Asians may leave the blank out. Without those of others, "Lisa Meyer" would be found by "Sam".
  const formOf = (text: string) => (CJK.test(term) ? searchForm(text).replaceAll(' ', '') : searchForm(text));
  const part = formOf(term.trim().replace(/^@/, ''));
  return users.filter((user): user is U => {
    if (!user) return false;
    const { username = '', first_name = '', last_name = '', nickname = '', email = '' } = user;
    const eitherFirst = `${last_name} ${first_name} ${last_name}`; // "Ann Lee" and "Lee Ann", 花子山田 and 山田花子
    return [username, eitherFirst, nickname, email].some((text) => formOf(text).includes(part));
  });
}

export const isRoleInRoles = (roles: string, role: string): boolean => roles.split(' ').includes(role);

export const isSystemAdmin = (roles: string): boolean => isRoleInRoles(roles, Permissions.SYSTEM_ADMIN_ROLE);

export const isGuest = (roles: string): boolean => isRoleInRoles(roles, Permissions.SYSTEM_GUEST_ROLE);

export const isBot = (user: User): boolean => ('isBot' in user ? user.isBot : (user.is_bot ?? false));

export const isDeactivated = (user: User): boolean => ('deleteAt' in user ? user.deleteAt : user.delete_at) !== 0;

/** Whether the user belongs to another server that shares channels with this one. */
export const isShared = (user: User): boolean => Boolean('remoteId' in user ? user.remoteId : user.remote_id);

/** When the profile picture last changed. Part of its address, so that a new picture isn't taken from the cache. */
export function getLastPictureUpdate(user: User): number | undefined {
  if ('isBot' in user) {
    return user.isBot ? ensureNumber(user.props?.bot_last_icon_update) || undefined : user.lastPictureUpdate || 0;
  }
  return user.is_bot ? user.bot_last_icon_update : user.last_picture_update || 0;
}

/** A copy of the list without the last user with that id. */
export function removeUserFromList<U extends { id: string }>(userId: string, users: readonly U[]): U[] {
  const index = users.findLastIndex(({ id }) => id === userId);
  return users.filter((_, i) => i !== index);
}

/** The users by username. @public */
export const getUsersByUsername = <U extends { username: string }>(users: readonly U[]): Record<string, U> =>
  Object.fromEntries(users.map((user) => [user.username, user]));

interface ProfileAttribute {
  name: string;
  sort_order?: number;
}

/** Sorts by `sort_order`. Attributes without one come last. */
export function sortCustomProfileAttributes(a: ProfileAttribute, b: ProfileAttribute): number {
  const { sort_order: orderA = Number.MAX_SAFE_INTEGER } = a;
  const { sort_order: orderB = Number.MAX_SAFE_INTEGER } = b;
  return orderA - orderB || collator(DEFAULT_LOCALE).compare(a.name, b.name);
}

/** The time zone that is in effect by the user's settings; "" when there is none. */
export function getTimezone(timezone?: UserTimezone | null): string {
  if (!timezone) return '';
  return ensureString(isAutomatic(timezone) ? timezone.automaticTimezone : timezone.manualTimezone);
}

export const getUserTimezone = (user?: Pick<ApiUser, 'timezone'> | null): string => getTimezone(user?.timezone);

export function getUserTimezoneProps(user?: Pick<ApiUser, 'timezone'> | null) {
  const timezone = user?.timezone;
  if (!timezone) return { useAutomaticTimezone: true, automaticTimezone: '', manualTimezone: '' };
  return { ...timezone, useAutomaticTimezone: timezone.useAutomaticTimezone === 'true' };
}

/** "America/Argentina/Buenos_Aires" gives "Buenos Aires". */
export const getTimezoneRegion = (timezone: string): string =>
  timezone.includes('/') ? timezone.slice(timezone.lastIndexOf('/') + 1).replaceAll('_', ' ') : timezone;

export const getUserCustomStatus = (user?: Pick<ApiUser, 'props'> | null): UserCustomStatus | undefined =>
  readTexts(user?.props?.customStatus);

/** A status with a duration but without an end never expires. */
export function isCustomStatusExpired(user?: Pick<ApiUser, 'props'> | null): boolean {
  const status = getUserCustomStatus(user);
  if (!status) return true;
  return Boolean(status.duration) && trueNow() >= Date.parse(status.expires_at ?? '');
}

/** The user's custom status; undefined if it has expired, or has neither text nor emoji because it was cleared. */
export function getLiveCustomStatus(user?: Pick<ApiUser, 'props'> | null): UserCustomStatus | undefined {
  const status = getUserCustomStatus(user);
  return (status?.text || status?.emoji) && !isCustomStatusExpired(user) ? status : undefined;
}

/** The user's notification settings, or the defaults if they have never been changed. */
export function getNotificationProps(
  user?: Pick<UserModel, 'notifyProps' | 'firstName' | 'username'> | null,
): UserNotifyProps {
  return (
    user?.notifyProps ?? {
      channel: 'true',
      comments: Preferences.COMMENTS_ANY,
      desktop: 'all',
      desktop_sound: 'true',
      email: 'true',
      first_name: user?.firstName ? 'true' : 'false',
      mark_unread: 'all',
      mention_keys: user?.username ? `${user.username},@${user.username}` : '',
      highlight_keys: '',
      push: 'mention',
      push_status: 'online',
      push_threads: 'all',
      email_threads: 'all',
      calls_desktop_sound: 'true',
      calls_notification_sound: Ringtone.Calm,
      calls_mobile_sound: '',
      calls_mobile_notification_sound: '',
    }
  );
}

const { INTERVAL_FIFTEEN_MINUTES, INTERVAL_HOUR, INTERVAL_IMMEDIATE, INTERVAL_NEVER } = Preferences;
const BATCHED_INTERVALS: readonly number[] = [INTERVAL_FIFTEEN_MINUTES, INTERVAL_HOUR, INTERVAL_IMMEDIATE];

/** The seconds between two e-mails. Intervals longer than "immediately" only work if the server collects messages. */
export function getEmailInterval(
  interval: number,
  { enableEmailNotification, enableEmailBatching }: { enableEmailNotification: boolean; enableEmailBatching: boolean },
) {
  if (!enableEmailNotification) return INTERVAL_NEVER;
  if (interval === INTERVAL_NEVER || !enableEmailBatching) return INTERVAL_IMMEDIATE;
  return BATCHED_INTERVALS.includes(interval) ? interval : INTERVAL_FIFTEEN_MINUTES;
}

const EMAIL_INTERVAL_TEXTS: Readonly<Record<string, MessageDescriptor>> = {
  [INTERVAL_FIFTEEN_MINUTES]: {
    id: t('notification_settings.email.fifteenMinutes'),
    defaultMessage: 'Every 15 minutes',
  },
  [INTERVAL_HOUR]: { id: t('notification_settings.email.everyHour'), defaultMessage: 'Every hour' },
  [INTERVAL_IMMEDIATE]: { id: t('notification_settings.email.immediately'), defaultMessage: 'Immediately' },
  [INTERVAL_NEVER]: { id: t('notification_settings.email.never'), defaultMessage: 'Never' },
};

export const getEmailIntervalTexts = (interval: number | string): MessageDescriptor | undefined =>
  EMAIL_INTERVAL_TEXTS[interval];

const OUT_OF_OFFICE_QUESTIONS: Readonly<Record<string, string>> = {
  [General.ONLINE]: t('modal.manual_status.auto_responder.message_online'),
  [General.AWAY]: t('modal.manual_status.auto_responder.message_away'),
  [General.DND]: t('modal.manual_status.auto_responder.message_dnd'),
  [General.OFFLINE]: t('modal.manual_status.auto_responder.message_offline'),
};

/** Asks whether to end the status "out of office" and set another one instead. */
export function confirmOutOfOfficeDisabled(intl: IntlShape, status: string, updateStatus: (status: string) => void) {
  const statusName = intl.formatMessage({
    id: `mobile.set_status.${status}`,
    defaultMessage: status === General.DND ? 'Do Not Disturb' : toTitleCase(status),
  });
  const title = { id: t('mobile.reset_status.title_ooo'), defaultMessage: 'Disable "Out Of Office"?' };
  const question = {
    id: secureGetFromRecord(OUT_OF_OFFICE_QUESTIONS, status) ?? t('modal.manual_status.auto_responder.message_'),
    defaultMessage: 'Would you like to switch your status to "{status}" and disable Automatic Replies?',
  };
  const cancel = { id: t('mobile.reset_status.alert_cancel'), defaultMessage: 'Cancel' };
  const ok = { id: t('mobile.reset_status.alert_ok'), defaultMessage: 'OK' };

  Alert.alert(intl.formatMessage(title), intl.formatMessage(question, { status: statusName }), [
    { text: intl.formatMessage(cancel), style: 'cancel' },
    { text: intl.formatMessage(ok), onPress: () => updateStatus(status) },
  ]);
}

function preferredName(user: Named, setting?: string): string {
  if (setting === Preferences.DISPLAY_PREFER_NICKNAME) return user.nickname || getFullName(user);
  return setting === Preferences.DISPLAY_PREFER_FULL_NAME ? getFullName(user) : user.username;
}

const isAutomatic = ({ useAutomaticTimezone }: UserTimezone) =>
  typeof useAutomaticTimezone === 'string' ? useAutomaticTimezone === 'true' : useAutomaticTimezone;
