import { addMicrophoneListener, check } from '@platform/permissions/permissions';
import { useEffect, useState } from 'react';
import { setMicPermissionsGranted } from '@/calls/actions/current_call';
import { initializeVoiceTrack } from '@/calls/calls';
import { useAppState } from '@/hooks/device';

/**
 * Whether the app may use the microphone. While `micPermissionsGranted` is false, checks again whenever the app comes
 * to the foreground or the browser's settings change, since the user may have allowed it there.
 */
export function usePermissionsChecker(micPermissionsGranted: boolean): boolean {
  const isActive = useAppState() === 'active';
  const [wasFound, setWasFound] = useState(false);

  useEffect(() => {
    if (micPermissionsGranted || !isActive) return;
    const look = async () => {
      const isGranted = (await check('microphone')) === 'granted';
      setWasFound(isGranted);
      if (!isGranted) return;
      initializeVoiceTrack();
      setMicPermissionsGranted(true);
    };
    void look();
    const listener = addMicrophoneListener(look);
    return () => listener.remove();
  }, [micPermissionsGranted, isActive]);

  return micPermissionsGranted || wasFound;
}
