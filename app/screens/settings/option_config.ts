/*
 * Holds the texts and icons for the rows of the settings lists, looked up by option name. There is
 * one table for each list, and `Options` merges them so that a row needs only its name.
 * `satisfies` checks the entries but keeps the exact keys; with `OptionTable` as the declared
 * type, `OptionName` would accept any string.
 */
import type { GlyphName } from '@/constants/glyphs';
import { t } from '@/i18n/messages';

export interface OptionEntry {
  /** If undefined, the row gets its text as `label`. */
  defaultMessage?: string;
  i18nId?: string;
  /**
   * Help and the problem report have none.
   */
  icon?: GlyphName;
}

type OptionTable = Record<string, OptionEntry>;

/**
 * The text of `about` contains a placeholder, so whoever formats it has to supply `appTitle`.
 */
export const SettingOptionConfig = {
  notification: { i18nId: t('general_settings.notifications'), defaultMessage: 'Notifications', icon: 'bell-outline' },
  display: { i18nId: t('general_settings.display'), defaultMessage: 'Display', icon: 'layers-outline' },
  advanced_settings: {
    i18nId: t('general_settings.advanced_settings'),
    defaultMessage: 'Advanced Settings',
    icon: 'tune',
  },
  about: { i18nId: t('general_settings.about'), defaultMessage: 'About {appTitle}', icon: 'information-outline' },
  help: { i18nId: t('general_settings.help'), defaultMessage: 'Help' },
  report_problem: { i18nId: t('general_settings.report_problem'), defaultMessage: 'Report a problem' },
} satisfies OptionTable;

/**
 * `mentions` has no text, since its title depends on collapsed threads. The screen passes it as
 * `label`.
 */
export const NotificationsOptionConfig = {
  mentions: { icon: 'at' },
  push_notification: {
    i18nId: t('notification_settings.mobile'),
    defaultMessage: 'Push Notifications',
    icon: 'cellphone',
  },
  call_notification: {
    i18nId: t('notification_settings.calls'),
    defaultMessage: 'Call Notifications',
    icon: 'phone-in-talk',
  },
  email: { i18nId: t('notification_settings.email'), defaultMessage: 'Email Notifications', icon: 'email-outline' },
  automatic_dm_replies: {
    i18nId: t('notification_settings.ooo_auto_responder'),
    defaultMessage: 'Automatic replies',
    icon: 'reply-outline',
  },
} satisfies OptionTable;

export const DisplayOptionConfig = {
  clock: { i18nId: t('mobile.display_settings.clockDisplay'), defaultMessage: 'Clock Display', icon: 'clock-outline' },
  crt: {
    i18nId: t('mobile.display_settings.crt'),
    defaultMessage: 'Collapsed Reply Threads',
    icon: 'message-text-outline',
  },
  theme: { i18nId: t('mobile.display_settings.theme'), defaultMessage: 'Theme', icon: 'palette-outline' },
  timezone: { i18nId: t('mobile.display_settings.timezone'), defaultMessage: 'Timezone', icon: 'globe' },
} satisfies OptionTable;

/**
 * A name must be unique across the three tables, because a later one would silently replace an
 * equal name from an earlier one.
 */
export const Options = { ...SettingOptionConfig, ...NotificationsOptionConfig, ...DisplayOptionConfig };

export type OptionName = keyof typeof Options;
