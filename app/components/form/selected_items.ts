import type { IntlShape } from 'react-intl';
import { View } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getChannelById } from '@/database/queries/channel';
import { getUserById } from '@/database/queries/user';
import { t } from '@/i18n/messages';
import type { ApiChannel } from '@/types/channel';
import type { ApiDialogOption } from '@/types/integration';
import type { ApiUser } from '@/types/user';
import { displayUsername } from '@/utils/user';

/** What can be picked for a field: by its data source users, channels or options. */
export type SelectableItem = ApiUser | ApiChannel | ApiDialogOption;

const { DATA_SOURCE_CHANNELS, DATA_SOURCE_USERS } = View;

/** A picked item as the field's owner gets it. */
export function getTextAndValueFromSelectedItem(
  item: SelectableItem,
  teammateNameDisplay: string,
  locale: string,
): ApiDialogOption {
  if ('username' in item) return { text: displayUsername(item, locale, teammateNameDisplay), value: item.id };
  return 'display_name' in item ? { text: item.display_name, value: item.id } : item;
}

/** What the field shows for a value that it has from the beginning. */
export async function getItemName(
  serverUrl: string,
  value: string,
  teammateNameDisplay: string,
  { formatMessage, locale }: IntlShape,
  dataSource?: string,
  options: readonly ApiDialogOption[] = [],
): Promise<string> {
  if (!value) return '';
  const database = DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;
  if (dataSource === DATA_SOURCE_USERS) {
    return displayUsername(database && (await getUserById(database, value)), locale, teammateNameDisplay);
  }
  if (dataSource === DATA_SOURCE_CHANNELS) {
    const channel = database && (await getChannelById(database, value));
    return channel?.displayName ?? formatMessage(UNKNOWN_CHANNEL);
  }
  return options.find((option) => option.value === value)?.text ?? '';
}

const UNKNOWN_CHANNEL = { id: t('autocomplete_selector.unknown_channel'), defaultMessage: 'Unknown channel' };
