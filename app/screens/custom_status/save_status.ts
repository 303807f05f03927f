import { unsetCustomStatus, updateCustomStatus } from '@/actions/remote/status';
import type { UserModel } from '@/database/models/user';
import type { UserCustomStatus } from '@/types/user';
import { getUserCustomStatus } from '@/utils/user/user';
import { calculateExpiryTime, DEFAULT_EMOJI, isSet, isUnchanged, type WorkingStatus } from './working_status';

interface Circumstances {
  serverUrl: string;
  user: UserModel;
  locale: string;
  isExpirySupported: boolean;
}

/** Sets or clears the user's status. Sends no request if nothing has changed. */
export async function saveStatus(working: WorkingStatus, circumstances: Circumstances): Promise<{ error?: Error }> {
  const { serverUrl, user } = circumstances;
  const isSame = isSet(working) ? isUnchanged(working, user) : !isSet(getUserCustomStatus(user) ?? {});
  if (isSame) return {};
  const status = isSet(working) ? toRequest(working, circumstances) : undefined;
  return status ? updateCustomStatus(serverUrl, status) : unsetCustomStatus(serverUrl);
}

function toRequest(working: WorkingStatus, { user, locale, isExpirySupported }: Circumstances): UserCustomStatus {
  const status = { emoji: working.emoji || DEFAULT_EMOJI, text: working.text.trim(), duration: '' };
  if (!isExpirySupported) return status;
  return { ...status, duration: working.duration, expires_at: calculateExpiryTime(working, user, locale) };
}
