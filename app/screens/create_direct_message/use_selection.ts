import { useState } from 'react';
import { General } from '@/constants';
import type { ApiUser } from '@/types/user';

type Selection = Readonly<Record<string, ApiUser>>;

/** The selected people by id, in the order of selection. The toast says that no more can be added. */
export function useSelection() {
  const [selection, setSelection] = useState<Selection>({});
  const [showToast, setShowToast] = useState(false);
  const change = (next: Selection) => {
    setSelection(next);
    setShowToast(isFull(next));
  };
  const remove = (id: string) => change(removeProfileFromList(selection, id));
  const toggle = (user: ApiUser) => {
    if (selection[user.id]) remove(user.id);
    else if (isFull(selection)) setShowToast(true);
    else change({ ...selection, [user.id]: user });
  };
  return { selection, toggle, remove, showToast, setShowToast };
}

const isFull = (selection: Selection) => Object.keys(selection).length >= General.MAX_USERS_IN_GM;

function removeProfileFromList(selection: Selection, id: string): Selection {
  const { [id]: _removed, ...others } = selection;
  return others;
}
