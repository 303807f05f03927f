import { getDeviceOffsets } from '@platform/device/clock';
import { whenSeen } from '@platform/navigation/whole_view';
import { useEffect } from 'react';
import { autoUpdateTimezone } from '@/actions/remote/user';
import { getAllServers } from '@/database/queries/app/servers';
import { useAppState } from '@/hooks/device';
import { useAsOfNow } from '@/hooks/use_as_of_now';
import { logError } from '@/utils/log';

/** Updates the user's time zone whenever the app comes to the front, since the user may have travelled, or on the way. */
export function useTimezoneUpdates() {
  const isActive = useAppState() === 'active';
  const offsets = useAsOfNow(() => (isActive ? getDeviceOffsets() : ''));
  useEffect(() => {
    if (offsets) void whenSeen().then(updateTimezones);
  }, [offsets]);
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
