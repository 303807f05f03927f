import { useState } from 'react';
import { type PickedUsers, usePickedUsers } from '@/components/user_list/use_picked_users';
import { General } from '@/constants';
import type { ApiUser } from '@/types/user';
import { withoutKey } from '@/utils/values';

/** The selected people, as `usePickedUsers` gives them. The toast says that no more can be added. */
export function useSelection(componentId: string, form: string) {
  const { picked: selection, setPicked, unsaved } = usePickedUsers(componentId, form);
  const [showToast, setShowToast] = useState(false);
  const change = (next: PickedUsers) => {
    setPicked(next);
    setShowToast(isFull(next));
  };
  const remove = (id: string) => change(withoutKey(selection, id));
  const toggle = (user: ApiUser) => {
    if (selection[user.id]) remove(user.id);
    else if (isFull(selection)) setShowToast(true);
    else change({ ...selection, [user.id]: user });
  };
  return { selection, toggle, remove, showToast, setShowToast, discard: unsaved.discard };
}

const isFull = (selection: PickedUsers) => Object.keys(selection).length >= General.MAX_USERS_IN_GM;
