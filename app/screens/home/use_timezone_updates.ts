import { getDeviceOffsets } from '@platform/device/clock';
import { whenSeen } from '@platform/navigation/whole_view';
import { useEffect } from 'react';
import { AppState } from 'react-native';
import { autoUpdateTimezone } from '@/actions/remote/user';
import { getAllServers } from '@/database/queries/app/servers';
import { followTime } from '@/hooks/use_as_of_now';
import { logError } from '@/utils/log';

/**
 * Updates the user's time zone whenever the app comes to the front, since the user may have travelled, or on the way. Draws
 * nothing for that, which a covered screen couldn't.
 */
export const useTimezoneUpdates = () => useEffect(followJourney, []);

function followJourney() {
  let last = '';
  const look = () => {
    const offsets = AppState.currentState === 'active' ? getDeviceOffsets() : '';
    if (offsets && offsets !== last) void whenSeen().then(updateTimezones);
    last = offsets;
  };
  look();
  return followTime(look);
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
