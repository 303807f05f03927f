import { Preferences } from '@/constants';
import { t } from '@/i18n/messages';
import type { WishFields, WishKind } from './kind';
import { userNotifyPropsWish } from './notify_props_wish';
import { preferenceWish } from './preference_wish';

const { CATEGORIES, EMAIL_INTERVAL } = Preferences;

/** Splits the fields: the interval is stored as a preference, the others as the user's notification settings. */
function split({ [EMAIL_INTERVAL]: interval, ...notifyProps }: WishFields) {
  const preferences: WishFields = interval === undefined ? {} : { [EMAIL_INTERVAL]: interval };
  return { notifyProps, preferences };
}

/**
 * The e-mail settings, which the server stores in two places. The second part is only sent if the server accepts the
 * first.
 */
export const emailWish: WishKind = {
  title: () => ({ id: t('notification_settings.email'), defaultMessage: 'Email Notifications' }),

  async read(server, subject, fields) {
    const { notifyProps, preferences } = split(Object.fromEntries(fields.map((field) => [field, null])));
    return {
      ...(await userNotifyPropsWish.read(server, subject, Object.keys(notifyProps))),
      ...(await preferenceWish.read(server, CATEGORIES.NOTIFICATIONS, Object.keys(preferences))),
    };
  },

  async ask(server, subject, fields) {
    const { notifyProps, preferences } = split(Object.fromEntries(fields.map((field) => [field, null])));
    return {
      ...(await userNotifyPropsWish.ask(server, subject, Object.keys(notifyProps))),
      ...(await preferenceWish.ask(server, CATEGORIES.NOTIFICATIONS, Object.keys(preferences))),
    };
  },
  async show(server, subject, value) {
    const { notifyProps, preferences } = split(value);
    return [
      ...(await userNotifyPropsWish.show(server, subject, notifyProps)),
      ...(await preferenceWish.show(server, CATEGORIES.NOTIFICATIONS, preferences)),
    ];
  },

  async send(server, subject, value) {
    const { notifyProps, preferences } = split(value);
    await userNotifyPropsWish.send(server, subject, notifyProps);
    await preferenceWish.send(server, CATEGORIES.NOTIFICATIONS, preferences);
  },
};
