import { wish } from '@/actions/wish/wish';
import type { ApiUser } from '@/types/user';
import type { CatalogueText } from '@/utils/server/client_error';

/** Of both records, only the fields that were edited. */
interface UserSettings {
  notify_props?: Partial<ApiUser['notify_props']>;
  timezone?: ApiUser['timezone'];
}

/** Saves what was chosen on the screen with this title. */
export function saveUserSettings(serverUrl: string, title: CatalogueText, { notify_props, timezone }: UserSettings) {
  if (notify_props) void wish(serverUrl, { kind: 'notify_props', value: { ...notify_props }, about: title });
  if (timezone) void wish(serverUrl, { kind: 'timezone', value: { ...timezone }, about: title });
}
