/**
 * Holds the fixed strings that tell apart the locations, responses, expand levels and form fields
 * of apps. `as const` keeps the values as literal types, from which unions can be derived. `Apps`
 * gathers the constants under one name, except for `SelectableAppFieldTypes`, which has to be
 * imported by itself.
 */
export const AppBindingLocations = {
  POST_MENU_ITEM: '/post_menu',
  CHANNEL_HEADER_ICON: '/channel_header',
  COMMAND: '/command',
  IN_POST: '/in_post',
} as const;

export const AppBindingPresentations = {
  MODAL: 'modal',
} as const;

export const AppCallResponseTypes = {
  OK: 'ok',
  ERROR: 'error',
  FORM: 'form',
  CALL: 'call',
  NAVIGATE: 'navigate',
} as const;

/** How much of a record a server sends along with a call. */
export const AppExpandLevels = {
  EXPAND_DEFAULT: '',
  EXPAND_NONE: 'none',
  EXPAND_ALL: 'all',
  EXPAND_SUMMARY: 'summary',
} as const;

/**
 * A new type whose value is chosen from options must also be added to `SelectableAppFieldTypes`,
 * which isn't derived from this object.
 */
export const AppFieldTypes = {
  TEXT: 'text',
  STATIC_SELECT: 'static_select',
  DYNAMIC_SELECT: 'dynamic_select',
  BOOL: 'bool',
  USER: 'user',
  CHANNEL: 'channel',
  MARKDOWN: 'markdown',
} as const;

/** Field types whose value is chosen from options. */
export const SelectableAppFieldTypes: readonly string[] = [
  AppFieldTypes.CHANNEL,
  AppFieldTypes.USER,
  AppFieldTypes.STATIC_SELECT,
  AppFieldTypes.DYNAMIC_SELECT,
];

/**
 * These share strings with other groups, such as `channel` with `AppFieldTypes.CHANNEL`, so the
 * value alone doesn't tell which group it belongs to.
 */
export const COMMAND_SUGGESTION_ERROR = 'error';
export const COMMAND_SUGGESTION_CHANNEL = 'channel';
export const COMMAND_SUGGESTION_USER = 'user';

/** @public */
export const Apps = {
  AppBindingLocations,
  AppBindingPresentations,
  AppCallResponseTypes,
  AppExpandLevels,
  AppFieldTypes,
  COMMAND_SUGGESTION_ERROR,
  COMMAND_SUGGESTION_CHANNEL,
  COMMAND_SUGGESTION_USER,
} as const;
