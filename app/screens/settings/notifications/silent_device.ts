/** What people are told where the browser shows no notifications. The first screen says it too, so this is a small file. */
import { t } from '@/i18n/messages';

export const SILENT_DEVICE = { id: t('notifications.none'), defaultMessage: 'This device shows no notifications' };
export const ALLOW = { id: t('notifications.allow'), defaultMessage: 'Allow notifications' };
export const ONLY_IF_INSTALLED = {
  id: t('notifications.unavailable'),
  defaultMessage: 'This browser shows them only for installed apps. Add the app to your home screen.',
};
