import { useEffect } from 'react';
import { removeLastViewedThreadIdAndServer, storeLastViewedThreadIdAndServer } from '@/actions/local/global';
import { Screens } from '@/constants';
import { setButtons } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';

/** A thread that was opened from one of these is opened again at the next start. */
const REOPENED_OVER: readonly string[] = [Screens.GLOBAL_THREADS, Screens.HOME];

/** What goes with a thread for as long as it is open: its button in the top bar, and the app's memory of it. */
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
      if (EphemeralStoreSingleton.getCurrentThreadId() === rootId) EphemeralStoreSingleton.setCurrentThreadId('');
    },
    [rootId],
  );
}
