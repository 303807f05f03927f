import { acknowledgementWish } from './acknowledgement_wish';
import { channelPlaceWish } from './channel_place_wish';
import { channelReadingWish } from './channel_reading_wish';
import { emailWish } from './email_wish';
import type { WishKind } from './kind';
import { channelNotifyPropsWish, timezoneWish, userNotifyPropsWish } from './notify_props_wish';
import { preferenceWish } from './preference_wish';
import { reactionWish } from './reaction_wish';
import { statusWish } from './status_wish';
import { followingWish, threadReadingWish } from './thread_wish';

/**
 * The kinds of wishes. Don't rename them: wishes are stored under these names, and must still be found after an update
 * of the app.
 */
export const KINDS = {
  /** The user's preferences of one category. The subject is the category, the fields are the names in it. */
  preference: preferenceWish,
  /** The fields of a channel's notification settings. The subject is the channel's id. */
  channel_notify_props: channelNotifyPropsWish,
  /**
   * The subject is the post's id and an emoji's first name. The fields are all names of that emoji, since the reaction
   * may be stored under any of them.
   */
  reaction: reactionWish,
  /** When the user has acknowledged a post, whose id is the subject. */
  acknowledgement: acknowledgementWish,
  /** Whether the user follows a thread, whose id is the subject. */
  following: followingWish,
  /** The category that holds a channel. The subject is the team's id and the channel's. */
  channel_place: channelPlaceWish,
  /** Up to which time the user has read a channel or a thread, whose id is the subject. Null takes that back. */
  channel_reading: channelReadingWish,
  /** As `channel_reading`. If nothing in the thread was new, the time is in `knownUntil` instead of `until`. */
  thread_reading: threadReadingWish,
  // The subject of these is always "", the current user.
  status: statusWish,
  notify_props: userNotifyPropsWish,
  timezone: timezoneWish,
  /** Whether and how often the user gets e-mails about messages. */
  email: emailWish,
} satisfies Record<string, WishKind>;

export type WishKindName = keyof typeof KINDS;

export const isWishKind = (name: string): name is WishKindName => Object.hasOwn(KINDS, name);
