import { useEffect } from 'react';
import { removeLastViewedThreadIdAndServer, storeLastViewedThreadIdAndServer } from '@/actions/local/global';
import { Screens } from '@/constants';
import { setButtons } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';

/** A thread above one of these screens is opened again when the app starts the next time. */
const REOPENED_OVER: readonly string[] = [Screens.CHANNEL, Screens.GLOBAL_THREADS, Screens.HOME];

/** Adds the follow button to the top bar, and remembers the thread for the next start, for as long as it is open. */
export function useOpenThread(componentId: string, rootId: string, { isCRTEnabled }: { isCRTEnabled: boolean }): void {
  useEffect(() => {
    const component = { name: Screens.THREAD_FOLLOW_BUTTON, passProps: { threadId: rootId } };
    setButtons(componentId, { rightButtons: isCRTEnabled ? [{ id: `${componentId}-${rootId}`, component }] : [] });
  }, [componentId, rootId, isCRTEnabled]);

  useEffect(() => {
    if (!isCRTEnabled) return;
    const below = NavigationStoreSingleton.getScreensInStack().find((screen) => screen !== Screens.THREAD);
    if (below && REOPENED_OVER.includes(below)) void storeLastViewedThreadIdAndServer(rootId);
    return () => void removeLastViewedThreadIdAndServer();
  }, [rootId, isCRTEnabled]);

  useEffect(
    () => () => {
      // The same thread may have been opened anew: by a link in it, or while this screen was leaving.
      if (NavigationStoreSingleton.getScreensInStack().includes(Screens.THREAD)) return;
      if (EphemeralStoreSingleton.getCurrentThreadId() === rootId) EphemeralStoreSingleton.setCurrentThreadId('');
    },
    [rootId],
  );
}
