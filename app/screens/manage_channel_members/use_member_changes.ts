import { useEffect, useEffectEvent, useState } from 'react';
import { DeviceEventEmitter } from 'react-native';
import { Events } from '@/constants';

interface RoleChange {
  userId: string;
  schemeAdmin: boolean;
}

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
      DeviceEventEmitter.addListener(Events.REMOVE_USER_FROM_CHANNEL, (userId: string) => {
        tellRemoved(userId);
        setRemovedIds((ids) => [...ids, userId]);
      }),
      DeviceEventEmitter.addListener(Events.MANAGE_USER_CHANGE_ROLE, (change: RoleChange) =>
        setRoleChanges((changes) => [...changes, change]),
      ),
    ];
    return () => {
      for (const listener of listeners) listener.remove();
    };
  }, []);
  return { removedIds, roleChanges };
}
