import { useEffect, useState } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { fetchChannelById } from '@/actions/remote/load_channels';
import { fetchUsersByIds } from '@/actions/remote/user';
import { type SelectableItem, unknownItemName, valuesOf } from '@/components/form/selected_items';
import { General, View } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getChannelById } from '@/database/queries/channel';
import { queryUsersById } from '@/database/queries/user';
import { useServerUrl } from '@/hooks/server_context';
import type { DialogOption } from '@/types/integration';

export const keyOf = (item: SelectableItem) => ('id' in item ? item.id : item.value);

interface Field {
  dataSource?: string;
  options: readonly DialogOption[];
  /** The ids of the users or channels, or the values of the options, that are selected at the beginning. */
  selected?: string | readonly string[];
}

type Selection = ReadonlyMap<string, SelectableItem>;

const { DATA_SOURCE_CHANNELS, DATA_SOURCE_USERS } = View;
const MOST_USERS = General.MAX_USERS_IN_GM;

/**
 * The selected items by key, in the order of selection, for a field with several values. The users and channels that the field already has are
 * included at once, first without their names. So none of them is lost if the user is quick or a request fails.
 */
export function useSelection(field: Field) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const [selection, setSelection] = useState(() => getFirstSelection(field, intl));

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens.
  useEffect(() => {
    const name = (item: SelectableItem) =>
      setSelection((last) => (last.has(keyOf(item)) ? new Map(last).set(keyOf(item), item) : last));
    const ids = valuesOf(field.selected);
    if (field.dataSource === DATA_SOURCE_USERS) void findUsers(serverUrl, ids, name);
    if (field.dataSource === DATA_SOURCE_CHANNELS) for (const id of ids) void findChannel(serverUrl, id, name);
  }, []);

  const toggle = (item: SelectableItem) =>
    setSelection((selection) => {
      const next = new Map(selection);
      if (next.delete(keyOf(item))) return next;
      const isFull = field.dataSource === DATA_SOURCE_USERS && selection.size >= MOST_USERS;
      return isFull ? selection : next.set(keyOf(item), item);
    });
  return { selection, toggle };
}

function getFirstSelection({ dataSource, options, selected }: Field, intl: IntlShape): Selection {
  const text = unknownItemName(dataSource, intl);
  const chosen = valuesOf(selected).flatMap((value) =>
    text ? { text, value } : (options.find((option) => option.value === value) ?? []),
  );
  return new Map(chosen.map((option) => [option.value, option]));
}

type OnFound = (item: SelectableItem) => void;

async function findUsers(serverUrl: string, ids: string[], onFound: OnFound) {
  const database = DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;
  if (!database || !ids.length) return;
  for (const user of await queryUsersById(database, ids).fetch()) onFound(user);
  for (const user of (await fetchUsersByIds(serverUrl, ids)).users ?? []) onFound(user);
}

async function findChannel(serverUrl: string, id: string, onFound: OnFound) {
  const database = DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;
  const stored = database && (await getChannelById(database, id));
  const channel = stored?.toApi() ?? (await fetchChannelById(serverUrl, id)).channel;
  if (channel) onFound(channel);
}
