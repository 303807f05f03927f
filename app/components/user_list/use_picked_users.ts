import { useState } from 'react';
import { useUnsavedForm, useValuesLeftBehind } from '@/hooks/use_unsaved_form';
import type { ApiUser } from '@/types/user';
import { isStoredObject } from '@/utils/values';

export type PickedUsers = Readonly<Record<string, ApiUser>>;

/** The users picked in a form by their ids, in the order of picking. They are kept as `useUnsavedForm` does it. */
export function usePickedUsers(componentId: string, form: string) {
  const leftBehind = useValuesLeftBehind(form);
  const [picked, setPicked] = useState(isStoredObject<PickedUsers>(leftBehind) ? leftBehind : {});
  return { picked, setPicked, unsaved: useUnsavedForm(componentId, form, picked) };
}
