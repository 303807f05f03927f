import { useSyncExternalStore } from 'react';
import { navigationView } from './navigation';
import type { BrowserLook } from './screen_options';

/** The look that the visible screen gives to what the browser draws. */
export function useBrowserLook(): BrowserLook | undefined {
  const { screens, defaultOptions } = useSyncExternalStore(navigationView.watch, navigationView.display);
  const shown = screens.filter(({ phase }) => phase === 'entering' || phase === 'open');
  return shown.findLast(({ options }) => options.browserLook)?.options.browserLook ?? defaultOptions.browserLook;
}
