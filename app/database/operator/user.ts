import { VL_TABLES } from '@/constants/database';
import type { UserModel } from '@/database/models/user';
import type { ApiUser, ApiUserProps } from '@/types/user';
import { isGuest } from '@/utils/user/user';
import { ensureString } from '@/utils/values';
import type { BaseDataOperator } from './base_operator';
import { isEmptyInput } from './empty_input';
import { getUniqueRawsBy, transformerOf } from './records';

interface HandleUsers {
  users: ApiUser[] | undefined;
  prepareRecordsOnly: boolean;
}

export async function handleUsers(
  operator: BaseDataOperator,
  { users, prepareRecordsOnly }: HandleUsers,
): Promise<UserModel[]> {
  if (isEmptyInput(users, 'users', 'handleUsers method')) return [];
  return operator.handleRecords(
    {
      fieldName: 'id',
      transformer: transformUserRecord,
      createOrUpdateRawValues: getUniqueRawsBy({ raws: users, key: 'id' }),
      prepareRecordsOnly,
      shouldUpdate: shouldUpdateUserRecord,
    },
    'handleUsers',
  );
}

export const prepareUsers = (operator: BaseDataOperator, users: ApiUser[]): Promise<UserModel[]> =>
  handleUsers(operator, { users, prepareRecordsOnly: true });

/** Updates a user only from a newer record, or when the status differs. */
export const shouldUpdateUserRecord = (record: UserModel, raw: ApiUser): boolean =>
  raw.update_at > record.updateAt || Boolean(raw.status && raw.status !== record.status);

/**
 * Keeps the stored status, roles and accepted terms of service when the record lacks them. Of a record that is older
 * than the stored one, only the status is used.
 */
export const transformUserRecord = transformerOf<UserModel, ApiUser>(VL_TABLES.SERVER.USER, (user, raw) => {
  user.status = raw.status || user.status;
  if (raw.update_at < user.updateAt) return;
  user.authService = raw.auth_service;
  user.deleteAt = raw.delete_at;
  user.updateAt = raw.update_at;
  user.email = raw.email;
  user.firstName = raw.first_name;
  user.lastName = raw.last_name;
  user.lastPictureUpdate = raw.last_picture_update ?? 0;
  user.locale = raw.locale;
  user.nickname = raw.nickname;
  user.position = raw.position;
  user.roles = ensureString(raw.roles) || user.roles;
  user.isGuest = isGuest(user.roles);
  user.username = raw.username;
  user.notifyProps = raw.notify_props;
  user.timezone = raw.timezone ?? undefined;
  user.isBot = raw.is_bot ?? false;
  user.remoteId = raw.remote_id ?? undefined;
  user.termsOfServiceId = raw.terms_of_service_id ?? user.termsOfServiceId;
  user.termsOfServiceCreateAt = raw.terms_of_service_create_at ?? user.termsOfServiceCreateAt;
  user.props = propsOf(raw);
});

/** The user's `props`, with the bot's description and icon time, which the server sends as separate fields. */
function propsOf({ props, bot_description, bot_last_icon_update }: ApiUser): ApiUserProps | undefined {
  if (!bot_description && !bot_last_icon_update) return props ?? undefined;
  return {
    ...props,
    ...(bot_description && { bot_description }),
    ...(bot_last_icon_update && { bot_last_icon_update }),
  };
}
