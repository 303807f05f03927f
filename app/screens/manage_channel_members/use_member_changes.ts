import { useEffect, useEffectEvent, useState } from 'react';
import { DeviceEventEmitter } from 'react-native';
import { Events } from '@/constants';

interface RoleChange {
  userId: string;
  schemeAdmin: boolean;
}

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
