import { check } from '@platform/permissions/permissions';
import { useEffect, useState } from 'react';
import { setMicPermissionsGranted } from '@/calls/actions/current_call';
import { initializeVoiceTrack } from '@/calls/calls';
import { useAppState } from '@/hooks/device';

/**
 * Whether the app may use the microphone. While `micPermissionsGranted` is false, checks again whenever the app comes
 * to the foreground, since the user may have allowed it in the settings.
 */
export function usePermissionsChecker(micPermissionsGranted: boolean): boolean {
  const isActive = useAppState() === 'active';
  const [wasFound, setWasFound] = useState(false);

  useEffect(() => {
    if (micPermissionsGranted || !isActive) return;
    void check('microphone').then((status) => {
      setWasFound(status === 'granted');
      if (status !== 'granted') return;
      initializeVoiceTrack();
      setMicPermissionsGranted(true);
    });
  }, [micPermissionsGranted, isActive]);

  return micPermissionsGranted || wasFound;
}
