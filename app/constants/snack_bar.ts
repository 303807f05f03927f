/*
 * Holds the names of the app's snack bars and, for each name, what its bar shows: a text, an icon,
 * whether the change can be undone and what kind of message it is. A name leads to its entry as a
 * key of `SNACK_BAR_CONFIG`. The type of the names is derived from their list, so the list and the
 * table can't drift apart without an error of the compiler.
 */
import type { GlyphName } from './glyphs';

/**
 * Each value equals its key. `SnackBarType` is made of the keys, so a value that differed from its
 * key could no longer be used as that type.
 */
export const SNACK_BAR_TYPE = {
  ADD_CHANNEL_MEMBERS: 'ADD_CHANNEL_MEMBERS',
  CODE_COPIED: 'CODE_COPIED',
  COPY_FAILED: 'COPY_FAILED',
  FAVORITE_CHANNEL: 'FAVORITE_CHANNEL',
  FOLLOW_THREAD: 'FOLLOW_THREAD',
  INFO_COPIED: 'INFO_COPIED',
  LINK_COPIED: 'LINK_COPIED',
  LINK_COPY_FAILED: 'LINK_COPY_FAILED',
  MESSAGE_COPIED: 'MESSAGE_COPIED',
  MUTE_CHANNEL: 'MUTE_CHANNEL',
  REMOVE_CHANNEL_USER: 'REMOVE_CHANNEL_USER',
  TEXT_COPIED: 'TEXT_COPIED',
  UNDO_FAILED: 'UNDO_FAILED',
  UNFAVORITE_CHANNEL: 'UNFAVORITE_CHANNEL',
  UNMUTE_CHANNEL: 'UNMUTE_CHANNEL',
  UNFOLLOW_THREAD: 'UNFOLLOW_THREAD',
} as const;

export const MESSAGE_TYPE = {
  SUCCESS: 'success',
  ERROR: 'error',
  DEFAULT: 'default',
} as const;

export type SnackBarType = keyof typeof SNACK_BAR_TYPE;

interface SnackBarConfig {
  /** The id of the text in the catalogue. */
  id: string;
  /**
   * In ICU syntax, with the values filled in when it is shown: for `numMembers` 1 the first entry
   * gives “1 member added”, for 3 “3 members added”. The other texts need no values.
   */
  defaultMessage: string;
  iconName: GlyphName;
  /**
   * True for changes that have an opposite, such as mute and unmute. Adding members is false,
   * though removing one is true.
   */
  canUndo: boolean;
  /**
   * Left out where the entry names no kind, as in `CODE_COPIED`, so a reader has to deal with
   * undefined.
   */
  type?: (typeof MESSAGE_TYPE)[keyof typeof MESSAGE_TYPE];
}

/**
 * `Record` asks for an entry for each name, so a new name in `SNACK_BAR_TYPE` doesn't compile
 * until it has one here.
 */
export const SNACK_BAR_CONFIG: Readonly<Record<SnackBarType, SnackBarConfig>> = {
  ADD_CHANNEL_MEMBERS: {
    id: 'snack.bar.channel.members.added',
    defaultMessage: '{numMembers, number} {numMembers, plural, one {member} other {members}} added',
    iconName: 'check',
    canUndo: false,
  },
  CODE_COPIED: {
    id: 'snack.bar.code.copied',
    defaultMessage: 'Code copied to clipboard',
    iconName: 'content-copy',
    canUndo: false,
  },
  COPY_FAILED: {
    id: 'snack.bar.copy_failed',
    defaultMessage: 'Failed to copy to clipboard',
    iconName: 'content-copy',
    canUndo: false,
    type: MESSAGE_TYPE.ERROR,
  },
  FAVORITE_CHANNEL: {
    id: 'snack.bar.favorited.channel',
    defaultMessage: 'This channel was favorited',
    iconName: 'star',
    canUndo: true,
  },
  FOLLOW_THREAD: {
    id: 'snack.bar.following.thread',
    defaultMessage: 'Thread followed',
    iconName: 'check',
    canUndo: true,
  },
  INFO_COPIED: {
    id: 'snack.bar.info.copied',
    defaultMessage: 'Info copied to clipboard',
    iconName: 'content-copy',
    canUndo: false,
  },
  LINK_COPIED: {
    id: 'snack.bar.link.copied',
    defaultMessage: 'Link copied to clipboard',
    iconName: 'link-variant',
    canUndo: false,
    type: MESSAGE_TYPE.SUCCESS,
  },
  LINK_COPY_FAILED: {
    id: 'gallery.copy_link.failed',
    defaultMessage: 'Failed to copy link to clipboard',
    iconName: 'link-variant',
    canUndo: false,
    type: MESSAGE_TYPE.ERROR,
  },
  MESSAGE_COPIED: {
    id: 'snack.bar.message.copied',
    defaultMessage: 'Text copied to clipboard',
    iconName: 'content-copy',
    canUndo: false,
  },
  MUTE_CHANNEL: {
    id: 'snack.bar.mute.channel',
    defaultMessage: 'This channel was muted',
    iconName: 'bell-off-outline',
    canUndo: true,
  },
  REMOVE_CHANNEL_USER: {
    id: 'snack.bar.remove.user',
    defaultMessage: '1 member was removed from the channel',
    iconName: 'check',
    canUndo: true,
  },
  TEXT_COPIED: {
    id: 'snack.bar.text.copied',
    defaultMessage: 'Copied to clipboard',
    iconName: 'content-copy',
    canUndo: false,
    type: MESSAGE_TYPE.SUCCESS,
  },
  UNDO_FAILED: {
    id: 'channel_info.change_failed',
    defaultMessage: 'We couldn’t save this change. Please check your connection and try again.',
    iconName: 'alert-outline',
    canUndo: false,
    type: MESSAGE_TYPE.ERROR,
  },
  UNFAVORITE_CHANNEL: {
    id: 'snack.bar.unfavorite.channel',
    defaultMessage: 'This channel was unfavorited',
    iconName: 'star-outline',
    canUndo: true,
  },
  UNMUTE_CHANNEL: {
    id: 'snack.bar.unmute.channel',
    defaultMessage: 'This channel was unmuted',
    iconName: 'bell-outline',
    canUndo: true,
  },
  UNFOLLOW_THREAD: {
    id: 'snack.bar.unfollow.thread',
    defaultMessage: 'Thread unfollowed',
    iconName: 'check',
    canUndo: true,
  },
};

/** @public */
export const SnackBar = { SNACK_BAR_TYPE, SNACK_BAR_CONFIG } as const;
