import { t } from '@/i18n/messages';

/** The titles of the settings screens, and the name of a theme that has none. */
export const TITLES = {
  about: { id: t('settings.about'), defaultMessage: 'About {appTitle}' },
  advanced: { id: t('settings.advanced_settings'), defaultMessage: 'Advanced Settings' },
  componentLibrary: { id: t('settings.advanced_settings.component_library'), defaultMessage: 'Component library' },

  display: { id: t('settings.display'), defaultMessage: 'Display' },
  clock: { id: t('display_settings.clockDisplay'), defaultMessage: 'Clock Display' },
  crt: { id: t('display_settings.crt'), defaultMessage: 'Collapsed Reply Threads' },
  theme: { id: t('display_settings.theme'), defaultMessage: 'Theme' },
  customTheme: { id: t('settings_display.custom_theme'), defaultMessage: 'Custom Theme' },
  timezone: { id: t('display_settings.timezone'), defaultMessage: 'Timezone' },
  selectTimezone: { id: t('settings_display.timezone.select'), defaultMessage: 'Select Timezone' },

  notifications: { id: t('settings.notifications'), defaultMessage: 'Notifications' },
  autoResponder: { id: t('notification_settings.auto_responder'), defaultMessage: 'Automatic Replies' },
  call: { id: t('notification_settings.call_notification'), defaultMessage: 'Call Notifications' },
  email: { id: t('notification_settings.email'), defaultMessage: 'Email Notifications' },
  push: { id: t('notification_settings.push_notification'), defaultMessage: 'Push Notifications' },
};

/** With collapsed threads, the screen has no settings for replies. */
export const mentionsTitle = (isCRTEnabled: boolean) =>
  isCRTEnabled
    ? { id: t('notification_settings.mentions'), defaultMessage: 'Mentions' }
    : { id: t('notification_settings.mentions_replies'), defaultMessage: 'Mentions and Replies' };
