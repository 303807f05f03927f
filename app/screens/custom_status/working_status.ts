/** The status that the user is editing, and what the server gets for it. */
import { endOfDay, endOfWeek } from '@platform/text/calendar';
import { CST, type CustomStatusDuration, CustomStatusDurationEnum as Duration } from '@/constants/custom_status';
import type { ApiUser, UserCustomStatus } from '@/types/user';
import { getCurrentMomentForTimezone, getRoundedTime } from '@/utils/time/time_zone';
import { getLiveCustomStatus, getUserTimezone } from '@/utils/user/user';
import { readTexts } from '@/utils/values';

export const DEFAULT_EMOJI = 'speech_balloon';

const MINUTE_MS = 60_000;

export interface WorkingStatus {
  emoji: string;
  text: string;
  duration: CustomStatusDuration;
  /** Only used with the duration "date_and_time". */
  expiresAt: Date;
}

export type StatusAction =
  | { type: 'clear' }
  | { type: 'fromUserCustomStatusIgnoringExpire'; status: UserCustomStatus }
  | { type: 'text' | 'emoji'; value: string }
  | { type: 'duration'; duration: CustomStatusDuration; expiresAt: string };

export function reducer(working: WorkingStatus, action: StatusAction): WorkingStatus {
  switch (action.type) {
    case 'clear':
      return { ...working, ...NO_STATUS };
    case 'fromUserCustomStatusIgnoringExpire':
      return { ...working, ...valuesOf(action.status) };
    case 'text':
      return { ...working, text: action.value.replace(/\r?\n/g, ' ') };
    case 'emoji':
      return { ...working, emoji: action.value };
    case 'duration': {
      const isPicked = action.duration === Duration.DATE_AND_TIME && action.expiresAt;
      const expiresAt = isPicked ? new Date(action.expiresAt) : working.expiresAt;
      return { ...working, duration: action.duration, expiresAt };
    }
  }
}

type Owner = Pick<ApiUser, 'props' | 'timezone'>;

export function statusAtOpening(user?: Owner): WorkingStatus {
  const live = getLiveCustomStatus(user);
  const expiresAt = getRoundedTime(getCurrentMomentForTimezone(getUserTimezone(user)));
  if (!live) return { ...NO_STATUS, expiresAt };
  const end = live.duration === Duration.DATE_AND_TIME && Date.parse(live.expires_at ?? '');
  return { ...valuesOf(live), expiresAt: end ? new Date(end) : expiresAt };
}

/** Reads a status that was kept as JSON. */
export function readStatus(kept: unknown): WorkingStatus | undefined {
  const { emoji = '', text = '', duration, expiresAt = '' } = readTexts(kept) ?? {};
  const end = new Date(expiresAt);
  return end.getTime() ? { emoji, text, duration: knownDuration(duration), expiresAt: end } : undefined;
}

export const isSet = ({ emoji, text }: UserCustomStatus): boolean => Boolean(emoji || text);

/** Whether the user's current status is the same. It must not be sent again, or its duration would start anew. */
export function isUnchanged(working: WorkingStatus, user: Owner): boolean {
  const live = getLiveCustomStatus(user);
  return live !== undefined && isLike(working, { ...valuesOf(live), expiresAt: new Date(live.expires_at ?? '') });
}

export const isLike = (one: WorkingStatus, other: WorkingStatus): boolean =>
  one.emoji === other.emoji &&
  one.text === other.text &&
  one.duration === other.duration &&
  (one.duration !== Duration.DATE_AND_TIME || one.expiresAt.getTime() === other.expiresAt.getTime());

/** Whether the user has changed anything in the form. */
export const isEdited = (working: WorkingStatus, user: Owner): boolean =>
  isSet(working) ? !isUnchanged(working, user) : getLiveCustomStatus(user) !== undefined;

/** The end of the status in ISO 8601, counted from now in the user's time zone; "" for a status that doesn't expire. */
export function calculateExpiryTime({ duration, expiresAt }: WorkingStatus, user: Owner, locale: string): string {
  const now = getCurrentMomentForTimezone(getUserTimezone(user));
  const inMinutes = (minutes: number) => new Date((Math.floor(now.getTime() / MINUTE_MS) + minutes) * MINUTE_MS);
  const end = {
    [Duration.DONT_CLEAR]: undefined,
    [Duration.THIRTY_MINUTES]: inMinutes(30),
    [Duration.ONE_HOUR]: inMinutes(60),
    [Duration.FOUR_HOURS]: inMinutes(240),
    [Duration.TODAY]: endOfDay(now),
    [Duration.THIS_WEEK]: endOfWeek(now, locale),
    [Duration.DATE_AND_TIME]: expiresAt > now ? expiresAt : inMinutes(30 - (now.getMinutes() % 30)),
  }[duration];
  return end ? new Date(end.getTime()).toISOString() : '';
}

const NO_STATUS = { emoji: '', text: '', duration: Duration.TODAY };

const valuesOf = ({ emoji = '', text = '', duration }: UserCustomStatus) => ({
  emoji,
  text,
  duration: knownDuration(duration),
});

const isDuration = (duration: string): duration is CustomStatusDuration => Object.hasOwn(CST, duration);

/** Other clients may have set a duration that this app doesn't know. */
export const knownDuration = (duration = ''): CustomStatusDuration =>
  isDuration(duration) ? duration : Duration.DONT_CLEAR;
