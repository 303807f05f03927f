import type { GlyphName } from '@/constants/glyphs';
import { t } from '@/i18n/messages';

export interface OptionEntry {
  /** If undefined, the row gets its text as `label`. */
  defaultMessage?: string;
  i18nId?: string;
  icon?: GlyphName;
}

type OptionTable = Record<string, OptionEntry>;

export const SettingOptionConfig = {
  notification: { defaultMessage: 'Notifications', i18nId: t('general_settings.notifications'), icon: 'bell-outline' },
  display: { defaultMessage: 'Display', i18nId: t('general_settings.display'), icon: 'layers-outline' },
  advanced_settings: {
    defaultMessage: 'Advanced Settings',
    i18nId: t('general_settings.advanced_settings'),
    icon: 'tune',
  },
  about: { defaultMessage: 'About {appTitle}', i18nId: t('general_settings.about'), icon: 'information-outline' },
  help: { defaultMessage: 'Help', i18nId: t('general_settings.help') },
  report_problem: { defaultMessage: 'Report a problem', i18nId: t('general_settings.report_problem') },
} satisfies OptionTable;

export const NotificationsOptionConfig = {
  mentions: { icon: 'at' },
  push_notification: {
    defaultMessage: 'Push Notifications',
    i18nId: t('notification_settings.mobile'),
    icon: 'cellphone',
  },
  call_notification: {
    defaultMessage: 'Call Notifications',
    i18nId: t('notification_settings.calls'),
    icon: 'phone-in-talk',
  },
  email: { defaultMessage: 'Email Notifications', i18nId: t('notification_settings.email'), icon: 'email-outline' },
  automatic_dm_replies: {
    defaultMessage: 'Automatic replies',
    i18nId: t('notification_settings.ooo_auto_responder'),
    icon: 'reply-outline',
  },
} satisfies OptionTable;

export const DisplayOptionConfig = {
  clock: { defaultMessage: 'Clock Display', i18nId: t('mobile.display_settings.clockDisplay'), icon: 'clock-outline' },
  crt: {
    defaultMessage: 'Collapsed Reply Threads',
    i18nId: t('mobile.display_settings.crt'),
    icon: 'message-text-outline',
  },
  theme: { defaultMessage: 'Theme', i18nId: t('mobile.display_settings.theme'), icon: 'palette-outline' },
  timezone: { defaultMessage: 'Timezone', i18nId: t('mobile.display_settings.timezone'), icon: 'globe' },
} satisfies OptionTable;

export const Options = { ...SettingOptionConfig, ...NotificationsOptionConfig, ...DisplayOptionConfig };

export type OptionName = keyof typeof Options;
