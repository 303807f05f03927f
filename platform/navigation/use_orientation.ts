import { useEffect } from 'react';

type Lockable = ScreenOrientation & { lock?(way: 'portrait'): Promise<void> };

/**
 * Locks the screen upright when `allowed` names no other way. Browsers grant that only to an installed app, and Safari
 * never.
 */
export function useOrientation(allowed: readonly string[] | undefined) {
  const isUpright = allowed?.length === 1 && allowed[0] === 'portrait';
  useEffect(() => {
    const orientation: Lockable | undefined = screen.orientation;
    if (!isUpright || !orientation?.lock) return;
    orientation.lock('portrait').catch(() => {});
    return () => {
      try {
        orientation.unlock();
      } catch {
        // Browsers that can't lock the screen fail here.
      }
    };
  }, [isUpright]);
}
