/** The longest message, in characters, when the server's configuration gives no `MaxPostSize`. */
export const MAX_MESSAGE_LENGTH_FALLBACK = 4000;
/** The largest file, in bytes, when the server's configuration gives no `MaxFileSize`. */
export const DEFAULT_SERVER_MAX_FILE_SIZE = 50 * 1024 * 1024;
/** In a channel with more members than this, the app asks before it sends a mention of the whole channel. */
export const NOTIFY_ALL_MEMBERS = 5;
export const ICON_SIZE = 24;
export const TYPING_HEIGHT = 16;
/** Closes the sheet with the options of a draft. */
export const DRAFT_OPTIONS_BUTTON = 'close-post-options';

/** @public */
export const PostDraft = {
  MAX_MESSAGE_LENGTH_FALLBACK,
  DEFAULT_SERVER_MAX_FILE_SIZE,
  NOTIFY_ALL_MEMBERS,
  ICON_SIZE,
  TYPING_HEIGHT,
} as const;
