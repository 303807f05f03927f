import { useEffect, useEffectEvent, useState } from 'react';
import { Events } from '@/constants';
import type { RoleChange } from '@/constants/events';
import { useServerUrl } from '@/hooks/server_context';
import { DeviceEvents } from '@/utils/device_events';

interface Listeners {
  /** Is called for every change, whoever makes it. */
  onChanged: () => void;
  /** Is called when the user has removed somebody. */
  onRemoved: (userId: string) => void;
}

/**
 * The changes to members since the screen opened. They are applied to everything that the server returns, since an answer
 * may have been on its way before the change. Servers tell nobody else when a member gets another role.
 */
export function useMemberChanges(channelId: string, listeners: Listeners) {
  const serverUrl = useServerUrl();
  const [removedIds, setRemovedIds] = useState<readonly string[]>([]);
  const [roleChanges, setRoleChanges] = useState<readonly RoleChange[]>([]);
  const onChanged = useEffectEvent(listeners.onChanged);
  const onRemoved = useEffectEvent(listeners.onRemoved);
  useEffect(() => {
    const subscriptions = [
      DeviceEvents.addListener(Events.REMOVE_USER_FROM_CHANNEL, (userId) => {
        onRemoved(userId);
        setRemovedIds((ids) => [...ids, userId]);
        onChanged();
      }),
      DeviceEvents.addListener(Events.MANAGE_USER_CHANGE_ROLE, (change) => {
        setRoleChanges((changes) => [...changes, change]);
        onChanged();
      }),
      DeviceEvents.addListener(Events.CHANNEL_MEMBER_CHANGED, ({ userId, isMember, ...changed }) => {
        if (changed.serverUrl !== serverUrl || changed.channelId !== channelId) return;
        setRemovedIds((ids) => (isMember ? ids.filter((id) => id !== userId) : [...ids, userId]));
        setRoleChanges((changes) => changes.filter((change) => change.userId !== userId));
        onChanged();
      }),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, [serverUrl, channelId]);
  return { removedIds, roleChanges };
}
