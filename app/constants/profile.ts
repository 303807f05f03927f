/** The icon that is drawn for a user without a picture. */
export const ACCOUNT_OUTLINE_IMAGE = 'account-outline';
export const USER_PROFILE_PICTURE_SIZE = 153;

/** @public */
export const Profile = { ACCOUNT_OUTLINE_IMAGE, USER_PROFILE_PICTURE_SIZE } as const;
