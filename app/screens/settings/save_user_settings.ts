import { wish } from '@/actions/wish/wish';
import type { ApiUser } from '@/types/user';
import type { CatalogueText } from '@/utils/server/client_error';

/** One of the two records, and of that only the fields that were edited. */
type UserSettings = ({ notify_props: NonNullable<ApiUser['notify_props']> } | { timezone: ApiUser['timezone'] }) & {
  /** Called if the server refuses them, which may be later. */
  onRefused?: () => Promise<void>;
};

/** Saves what was chosen on the screen with this title. */
export function saveUserSettings(serverUrl: string, title: CatalogueText, settings: UserSettings) {
  const [kind, fields] =
    'timezone' in settings
      ? (['timezone', settings.timezone] as const)
      : (['notify_props', settings.notify_props] as const);
  return wish(serverUrl, { kind, value: { ...fields }, about: title, onRefused: settings.onRefused });
}
