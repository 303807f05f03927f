import { updateLocalUser } from '@/actions/local/user';
import {
  type CustomAttributes,
  setDefaultProfileImage,
  updateCustomAttributes,
  uploadUserProfileImage,
} from '@/actions/remote/profile';
import { updateMe } from '@/actions/remote/user';
import { isNetworkFailure } from '@/utils/server/client_error';
import { ensureString, isRecord } from '@/utils/values';
import type { UserInfo } from './profile_fields';

/** A new picture (`localPath`) or the removal of the current one. */
export interface ProfilePictureChange {
  localPath?: string;
  isRemoved: boolean;
}

/** Reads a change that was kept as JSON. */
export const readPicture = (kept: unknown): ProfilePictureChange | undefined =>
  isRecord(kept)
    ? { localPath: ensureString(kept.localPath) || undefined, isRemoved: kept.isRemoved === true }
    : undefined;

export interface ProfileChanges {
  picture?: ProfilePictureChange;
  hasChangedFields: boolean;
  hasNewUsername: boolean;
  userInfo: UserInfo;
  changedAttributes: CustomAttributes;
}

export interface SaveOutcome {
  /** The server has refused the standard fields, most likely for the new username among them. */
  profileError?: unknown;
  /** Any other error. */
  error?: unknown;
}

/** Saves the picture, the standard fields and the custom attributes, in this order. Stops at the first error. */
export async function saveProfile(serverUrl: string, userId: string, changes: ProfileChanges): Promise<SaveOutcome> {
  const { picture, hasChangedFields, hasNewUsername, userInfo, changedAttributes } = changes;
  if (picture) {
    const { error } = await savePicture(serverUrl, userId, picture);
    if (error) return { error };
  }
  if (hasChangedFields) {
    const { error } = await updateMe(serverUrl, patchOf(userInfo));
    if (error) return hasNewUsername && !isNetworkFailure(error) ? { profileError: error } : { error };
  }
  return Object.keys(changedAttributes).length ? updateCustomAttributes(serverUrl, changedAttributes) : {};
}

async function savePicture(serverUrl: string, userId: string, { localPath }: ProfilePictureChange) {
  if (!localPath) return setDefaultProfileImage(serverUrl, userId);
  const now = Date.now();
  const outcome = await uploadUserProfileImage(serverUrl, localPath);
  if (!outcome.error) void updateLocalUser(serverUrl, { last_picture_update: now });
  return outcome;
}

const patchOf = ({ email, firstName, lastName, nickname, position, username }: UserInfo) => ({
  email: email.trim(),
  first_name: firstName.trim(),
  last_name: lastName.trim(),
  nickname: nickname.trim(),
  position: position.trim(),
  username: username.trim(),
});
