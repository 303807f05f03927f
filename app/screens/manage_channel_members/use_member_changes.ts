import { useEffect, useEffectEvent, useState } from 'react';
import { Events } from '@/constants';
import type { RoleChange } from '@/constants/events';
import { DeviceEvents } from '@/utils/device_events';

/**
 * The changes that the user has made to members since the screen opened. They are applied to everything that the server
 * returns, since an answer may have been on its way before the change.
 */
export function useMemberChanges(onRemoved: (userId: string) => void) {
  const [removedIds, setRemovedIds] = useState<readonly string[]>([]);
  const [roleChanges, setRoleChanges] = useState<readonly RoleChange[]>([]);
  const tellRemoved = useEffectEvent(onRemoved);
  useEffect(() => {
    const listeners = [
      DeviceEvents.addListener(Events.REMOVE_USER_FROM_CHANNEL, (userId) => {
        tellRemoved(userId);
        setRemovedIds((ids) => [...ids, userId]);
      }),
      DeviceEvents.addListener(Events.MANAGE_USER_CHANGE_ROLE, (change) =>
        setRoleChanges((changes) => [...changes, change]),
      ),
    ];
    return () => {
      for (const listener of listeners) listener.remove();
    };
  }, []);
  return { removedIds, roleChanges };
}
