import { whenSeen } from '@platform/navigation/whole_view';
import { useEffect } from 'react';
import { autoUpdateTimezone } from '@/actions/remote/user';
import { getAllServers } from '@/database/queries/app/servers';
import { useAppState } from '@/hooks/device';
import { logError } from '@/utils/log';

/** Updates the user's time zone whenever the app comes to the front, since the user may have travelled. */
export function useTimezoneUpdates() {
  const isActive = useAppState() === 'active';
  useEffect(() => {
    if (isActive) void whenSeen().then(updateTimezones);
  }, [isActive]);
}

async function updateTimezones() {
  try {
    for (const { url, lastActiveAt } of await getAllServers()) {
      if (url && lastActiveAt > 0) void autoUpdateTimezone(url);
    }
  } catch (error) {
    logError('Localize change', error);
  }
}
