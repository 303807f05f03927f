import { Preferences } from '@/constants';
import type { WishFields, WishKind } from './kind';
import { userNotifyPropsWish } from './notify_props_wish';
import { preferenceWish } from './preference_wish';

const { CATEGORIES, EMAIL_INTERVAL } = Preferences;

/** The interval is a preference, the other fields are notification settings of the user. */
function split({ [EMAIL_INTERVAL]: interval, ...notifyProps }: WishFields) {
  const preferences: WishFields = interval === undefined ? {} : { [EMAIL_INTERVAL]: interval };
  return { notifyProps, preferences };
}

/** One choice on screen that the server keeps in two places. If it refuses the first part, it never hears of the second. */
export const emailWish: WishKind = {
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
