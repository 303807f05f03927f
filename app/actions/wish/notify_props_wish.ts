import type { UserModel } from '@/database/models/user';
import { getChannelById, queryMyChannelSettingsByIds } from '@/database/queries/channel';
import { getCurrentUserId } from '@/database/queries/system';
import { getCurrentUser } from '@/database/queries/user';
import { t } from '@/i18n/messages';
import { inTurn } from '@/utils/async/in_turn';
import { getNotificationProps } from '@/utils/user/user';
import type { WishFields, WishKind } from './kind';

const pick = (stored: object | null | undefined, fields: string[]): WishFields =>
  Object.fromEntries(fields.map((field) => [field, Object(stored)[field] ?? null]));

/** Returns a copy with the wanted values. Fields whose wanted value is `null` are removed. */
const change = <Stored extends object>(stored: Stored | null | undefined, value: WishFields) =>
  Object.fromEntries(Object.entries({ ...stored, ...value }).filter(([, wanted]) => wanted !== null)) as Stored;

const notifications = () => ({ id: t('settings.notifications'), defaultMessage: 'Notifications' });

/** The notification settings of one channel. The subject is the channel's id. */
export const channelNotifyPropsWish: WishKind = {
  title: notifications,
  nameSubject: async (database, channelId) => (await getChannelById(database, channelId))?.displayName,

  async read({ database }, channelId, fields) {
    const [settings] = await queryMyChannelSettingsByIds(database, [channelId]).fetch();
    return pick(settings?.notifyProps, fields);
  },

  async ask({ client }, channelId, fields) {
    return pick((await client.getMyChannelMember(channelId)).notify_props, fields);
  },

  async show({ database }, channelId, value) {
    const settings = await queryMyChannelSettingsByIds(database, [channelId]).fetch();
    return settings.map((stored) =>
      stored.prepareUpdate((row) => {
        row.notifyProps = change(row.notifyProps, value);
      }),
    );
  },

  async send({ client, database }, channelId, value) {
    const user_id = await getCurrentUserId(database);
    await client.updateChannelNotifyProps({ ...change({}, value), channel_id: channelId, user_id });
  },
};

/** A wish about some fields of a record that the server only accepts as a whole. */
const userRecordWish = <Stored extends object>(
  name: 'notify_props' | 'timezone',
  read: (user?: UserModel) => Stored | undefined,
  write: (user: UserModel, stored: Stored) => void,
): WishKind => ({
  title:
    name === 'timezone' ? () => ({ id: t('display_settings.timezone'), defaultMessage: 'Timezone' }) : notifications,

  async read({ database }, _, fields) {
    return pick(read(await getCurrentUser(database)), fields);
  },

  ask: async ({ client }, _, fields) => pick((await client.getMe())[name], fields),

  async show({ database }, _, value) {
    const user = await getCurrentUser(database);
    return user ? [user.prepareUpdate((row) => write(row, change(read(row), value)))] : [];
  },

  /**
   * Fetches the record first, since its other fields may have changed on another device. Runs one at a time for each
   * record, since two at once would undo each other.
   */
  send: ({ client, database, serverUrl }, _, value) =>
    inTurn('user record', `${serverUrl} ${name}`, async () => {
      const stored = (await client.getMe())[name] ?? read(await getCurrentUser(database));
      await client.patchMe({ [name]: change(stored, value) });
    }),
});

/** The user's general notification settings. */
export const userNotifyPropsWish = userRecordWish('notify_props', getNotificationProps, (user, stored) => {
  user.notifyProps = stored;
});

export const timezoneWish = userRecordWish(
  'timezone',
  (user) => user?.timezone,
  (user, stored) => {
    user.timezone = stored;
  },
);
