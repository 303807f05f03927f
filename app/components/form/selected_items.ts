import type { IntlShape } from 'react-intl';
import { View } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { UserModel } from '@/database/models/user';
import { getChannelById } from '@/database/queries/channel';
import { getUserById } from '@/database/queries/user';
import { t } from '@/i18n/messages';
import type { ApiChannel } from '@/types/channel';
import type { DialogOption } from '@/types/integration';
import type { ApiUser } from '@/types/user';
import { displayUsername } from '@/utils/user/user';

/** What can be chosen in a field. It depends on the `dataSource`. */
export type SelectableItem = ApiUser | UserModel | ApiChannel | DialogOption;

const { DATA_SOURCE_CHANNELS, DATA_SOURCE_USERS } = View;

/** Converts a chosen item to an option for the field's parent. */
export function getTextAndValueFromSelectedItem(
  item: SelectableItem,
  teammateNameDisplay: string,
  locale: string,
): DialogOption {
  if ('username' in item) return { text: displayUsername(item, { locale, teammateNameDisplay }), value: item.id };
  return 'display_name' in item ? { text: item.display_name, value: item.id } : item;
}

/** Returns the selected values as an array. */
export const valuesOf = (selected: string | readonly string[] = []) => [selected].flat().filter(Boolean);

interface GetItemNameOptions {
  teammateNameDisplay: string;
  intl: IntlShape;
  dataSource?: string;
  options?: readonly DialogOption[];
}

/** Returns the text that a field shows for one of its values. */
export async function getItemName(
  serverUrl: string,
  value: string,
  { teammateNameDisplay, intl: { formatMessage, locale }, dataSource, options = [] }: GetItemNameOptions,
): Promise<string> {
  if (!value) return '';
  const database = DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;
  if (dataSource === DATA_SOURCE_USERS) {
    return displayUsername(database && (await getUserById(database, value)), { locale, teammateNameDisplay });
  }
  if (dataSource === DATA_SOURCE_CHANNELS) {
    const channel = database && (await getChannelById(database, value));
    return channel?.displayName ?? formatMessage(UNKNOWN_CHANNEL);
  }
  return options.find((option) => option.value === value)?.text ?? '';
}

/** Returns the name for a user or channel of which only the id is known. Options have no such name. */
export function unknownItemName(dataSource: string | undefined, { formatMessage, locale }: IntlShape) {
  if (dataSource === DATA_SOURCE_USERS) return displayUsername(undefined, { locale });
  return dataSource === DATA_SOURCE_CHANNELS ? formatMessage(UNKNOWN_CHANNEL) : undefined;
}

const UNKNOWN_CHANNEL = { id: t('autocomplete_selector.unknown_channel'), defaultMessage: 'Unknown channel' };
