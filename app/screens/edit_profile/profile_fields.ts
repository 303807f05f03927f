/*
 * Describes the fields of the profile form as plain data: which there are, in what order, and
 * which of them can be edited. `standardFields` covers the fixed ones and `attributeFields` the
 * custom attributes; both return the same shape, so a form can join the two lists. `attributeKey`
 * gives attributes keys of their own, under which edits can be kept beside those of the standard
 * fields.
 */
import type { CustomAttributes } from '@/actions/remote/profile';
import { t } from '@/i18n/messages';
import { sortCustomProfileAttributes } from '@/utils/user/user';

export const CUSTOM_ATTRS_PREFIX = 'customAttributes';

/**
 * `StandardKey` is derived from these keys, so a new entry here also becomes a required value in
 * `UserInfo`.
 */
const LABELS = {
  firstName: { id: t('user.settings.general.firstName'), defaultMessage: 'First Name' },
  lastName: { id: t('user.settings.general.lastName'), defaultMessage: 'Last Name' },
  username: { id: t('user.settings.general.username'), defaultMessage: 'Username' },
  email: { id: t('user.settings.general.email'), defaultMessage: 'Email' },
  nickname: { id: t('user.settings.general.nickname'), defaultMessage: 'Nickname' },
  position: { id: t('user.settings.general.position'), defaultMessage: 'Position' },
};

export type StandardKey = keyof typeof LABELS;

/** The values in the form. */
export interface UserInfo extends Record<StandardKey, string> {
  customAttributes: CustomAttributes;
}

/** The fields that the server takes from its user directory. Those who sign in through it can't edit them. */
export interface Locks {
  lockedFirstName: boolean;
  lockedLastName: boolean;
  lockedNickname: boolean;
  lockedPosition: boolean;
}

export interface ProfileField {
  key: string;
  /** For a custom attribute its name, which isn't translated. */
  label: string | (typeof LABELS)[StandardKey];
  value: string;
  isDisabled: boolean;
  maxLength?: number;
}

/**
 * For these services the separate locks decide about names, nickname and position. For those in
 * the next list the first and last name are disabled whatever the locks say.
 */
const DIRECTORIES = ['ldap', 'saml'];
const SERVICES_WITH_NAMES = ['gitlab', 'google', 'office365'];

/** The standard fields in the order in which they are shown. */
export function standardFields(userInfo: UserInfo, authService: string, locks: Locks): ProfileField[] {
  // With 'ldap' and only `lockedFirstName` set, the first name is disabled and the last name stays
  // editable. With 'google' both are disabled, but nickname and position are open, since the locks
  // count only for a directory.
  const isInDirectory = DIRECTORIES.includes(authService);
  const hasNamesGiven = SERVICES_WITH_NAMES.includes(authService);
  const field = (key: StandardKey, { isDisabled, maxLength }: { isDisabled: boolean; maxLength?: number }) => ({
    key,
    label: LABELS[key],
    value: userInfo[key],
    isDisabled,
    maxLength,
  });
  return [
    field('firstName', { isDisabled: hasNamesGiven || (isInDirectory && locks.lockedFirstName) }),
    field('lastName', { isDisabled: hasNamesGiven || (isInDirectory && locks.lockedLastName) }),
    field('username', { isDisabled: authService !== '', maxLength: 22 }),
    ...(userInfo.email ? [field('email', { isDisabled: true })] : []),
    field('nickname', { isDisabled: isInDirectory && locks.lockedNickname, maxLength: 64 }),
    field('position', { isDisabled: isInDirectory && locks.lockedPosition, maxLength: 128 }),
  ];
}

/**
 * `Object.values` makes a new array, so sorting it leaves `attributes` untouched.
 */
export const attributeFields = (attributes: CustomAttributes): ProfileField[] =>
  Object.values(attributes)
    .sort(sortCustomProfileAttributes)
    .map(({ id, name, value }) => ({ key: attributeKey(id), label: name, value, isDisabled: false, maxLength: 128 }));

/**
 * The prefix keeps an attribute apart from a standard field even if its id were 'email': its key
 * is then 'customAttributes.email'.
 */
export const attributeKey = (id: string) => `${CUSTOM_ATTRS_PREFIX}.${id}`;
