import { navigationView } from '@platform/navigation/navigation';
import { useTab } from '@platform/navigation/Tabs';
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { useLayoutEffect, useSyncExternalStore } from 'react';
import { distinctUntilChanged, map, of, switchMap, timer } from 'rxjs';
import { useObserved } from '@/hooks/use_observed';
import { appStore } from '@/state/store';

/** A place may be missing for so many milliseconds while one screen takes the place of another. */
const PATIENCE_MS = 500;

/** How many of the places that show incoming calls are in front. */
const placesInFront = appStore(0);

/** Whether the component's tab and screen are in front. */
export function useIsPlaceInFront(): boolean {
  const isOnTop = useSyncExternalStore(navigationView.watch, useIsInFront());
  return useTab().isFocused && isOnTop;
}

/** Must be called by every component that shows the incoming calls. */
export function useCallPlace(): void {
  const isInFront = useIsPlaceInFront();
  useLayoutEffect(() => {
    if (!isInFront) return;
    placesInFront.set(placesInFront.get() + 1);
    return () => placesInFront.set(placesInFront.get() - 1);
  }, [isInFront]);
}

/** Whether an incoming call can't be seen, because a screen without a place for it is in front. */
export const useLackOfCallPlace = (): boolean => useObserved(observeLack, [], { fallback: false });

const observeLack = () =>
  placesInFront.observe().pipe(
    map((count) => count === 0),
    distinctUntilChanged(),
    switchMap((isLacking) => (isLacking ? timer(PATIENCE_MS).pipe(map(() => true)) : of(false))),
  );
