import { useEffect, useEffectEvent, useState } from 'react';
import { Events } from '@/constants';
import type { RoleChange } from '@/constants/events';
import { DeviceEvents } from '@/utils/device_events';

/**
 * What was done to members in their profile sheets since the screen opened. It is laid over all that the server has
 * answered, so that an answer which was under way meanwhile can't take it back.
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
