import { createContext, use, useCallback, useSyncExternalStore } from 'react';
import { navigationView, type OpenScreen } from './navigation';
import { useTab } from './Tabs';

export const ScreenKeyContext = createContext<OpenScreen['key'] | undefined>(undefined);

/**
 * Gives a function that tells whether the person is still on this screen: it hasn't been closed, nor opened anew, and no
 * other screen lies above it. Ask it after waiting for a server, before closing the screen or opening another: whoever
 * has gone elsewhere meanwhile is to stay there.
 */
export function useIsInFront(): () => boolean {
  const key = use(ScreenKeyContext);
  return useCallback(() => key === undefined || navigationView.isInFront(key), [key]);
}

/** Whether the component's screen and tab can be seen. A sheet may lie over them, if it doesn't hide them. */
export function useIsInView(): boolean {
  const key = use(ScreenKeyContext);
  const isHidden = useSyncExternalStore(navigationView.watch, () => key !== undefined && navigationView.isHidden(key));
  return useTab().isFocused && !isHidden;
}

/** Gives a function that reads how the component's screen stands now. Undefined once that has closed. */
export function useOwnScreen(): () => OpenScreen | undefined {
  const key = use(ScreenKeyContext);
  return useCallback(() => navigationView.display().screens.find((screen) => screen.key === key), [key]);
}
