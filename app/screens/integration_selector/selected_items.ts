import { useState } from 'react';
import type { SelectableItem } from '@/components/form/selected_items';
import { General, View } from '@/constants';
import type { ApiDialogOption } from '@/types/integration';

export const keyOf = (item: SelectableItem) => ('id' in item ? item.id : item.value);

interface Field {
  dataSource?: string;
  options: readonly ApiDialogOption[];
  /** Values of options that are selected at first. People and channels are picked anew each time. */
  selected?: string | readonly string[];
}

/** What is picked where there can be several, by key. */
export function useSelection(field: Field) {
  const [selection, setSelection] = useState(() => getFirstSelection(field));
  const toggle = (item: SelectableItem) =>
    setSelection((selection) => {
      const { [keyOf(item)]: removed, ...others } = selection;
      if (removed) return others;
      const isFull = field.dataSource === View.DATA_SOURCE_USERS && Object.keys(selection).length >= MOST_USERS;
      return isFull ? selection : { ...selection, [keyOf(item)]: item };
    });
  return { selection, toggle };
}

const MOST_USERS = General.MAX_USERS_IN_GM;

function getFirstSelection({ dataSource, options, selected }: Field): Readonly<Record<string, SelectableItem>> {
  if (dataSource === View.DATA_SOURCE_USERS || dataSource === View.DATA_SOURCE_CHANNELS || !Array.isArray(selected)) {
    return {};
  }
  const chosen = selected.flatMap((value) => options.find((option) => option.value === value) ?? []);
  return Object.fromEntries(chosen.map((option) => [option.value, option]));
}
