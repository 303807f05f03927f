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
import type { ApiDialogOption } from '@/types/integration';

export const keyOf = (item: SelectableItem) => ('id' in item ? item.id : item.value);

interface Field {
  dataSource?: string;
  options: readonly ApiDialogOption[];
  /** Ids of users or channels, or values of options, that are selected at first. */
  selected?: string | readonly string[];
}

type Selection = Readonly<Record<string, SelectableItem>>;

const { DATA_SOURCE_CHANNELS, DATA_SOURCE_USERS } = View;
const MOST_USERS = General.MAX_USERS_IN_GM;

/**
 * What is picked where there can be several, by key. The field's people and channels are in it at once, and get their
 * names when those are known: neither a quick "Done" nor a failed request loses any of them.
 */
export function useSelection(field: Field) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const [selection, setSelection] = useState(() => getFirstSelection(field, intl));

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the screen opens.
  useEffect(() => {
    const name = (item: SelectableItem) =>
      setSelection((last) => (Object.hasOwn(last, keyOf(item)) ? { ...last, [keyOf(item)]: item } : last));
    const ids = valuesOf(field.selected);
    if (field.dataSource === DATA_SOURCE_USERS) void findUsers(serverUrl, ids, name);
    if (field.dataSource === DATA_SOURCE_CHANNELS) for (const id of ids) void findChannel(serverUrl, id, name);
  }, []);

  const toggle = (item: SelectableItem) =>
    setSelection((selection) => {
      const { [keyOf(item)]: removed, ...others } = selection;
      if (removed) return others;
      const isFull = field.dataSource === DATA_SOURCE_USERS && Object.keys(selection).length >= MOST_USERS;
      return isFull ? selection : { ...selection, [keyOf(item)]: item };
    });
  return { selection, toggle };
}

function getFirstSelection({ dataSource, options, selected }: Field, intl: IntlShape): Selection {
  const text = unknownItemName(dataSource, intl);
  const chosen = valuesOf(selected).flatMap((value) =>
    text ? { text, value } : (options.find((option) => option.value === value) ?? []),
  );
  return Object.fromEntries(chosen.map((option) => [option.value, option]));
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
