import { useEffect } from 'react';

type Lockable = ScreenOrientation & { lock?(way: 'portrait'): Promise<void> };

/** Holds the screen upright when no other way is allowed. Browsers grant that to an installed app alone, Safari never. */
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
        // Where nothing can be locked, nothing was.
      }
    };
  }, [isUpright]);
}
