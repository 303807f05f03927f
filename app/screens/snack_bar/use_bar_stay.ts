import { Navigation } from '@platform/navigation/navigation';
import { followDrags } from '@platform/react_native/drags';
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { ViewInstance } from 'react-native';
import { Navigation as NavigationEvents } from '@/constants';
import { dismissOverlay } from '@/navigation/navigation';
import type { SnackBarProps } from '@/navigation/snack_bar';
import { DeviceEvents } from '@/utils/device_events';

const STAY_MS = 3000;
export const FADE_MS = 200;
/** How far the user must swipe the bar down to close it. */
const SWIPE = 20;

interface Props extends Pick<SnackBarProps, 'onAction' | 'sourceScreen'> {
  componentId: string;
}

/**
 * Closes the bar: after `STAY_MS`, when its action is undone, when the user swipes it down or begins to type, and when
 * another screen opens or the current one closes.
 */
export function useBarStay(bar: RefObject<ViewInstance | null>, { componentId, onAction, sourceScreen }: Props) {
  const [exit, setExit] = useState<'faded' | 'drawn'>();
  const undone = useRef<() => void>(undefined);
  useEffect(() => () => undone.current?.(), []); // undoes the action however the bar closes

  useEffect(() => {
    if (exit === 'drawn') return; // `onEnd` closes it
    const next = () => (exit ? void dismissOverlay(componentId) : setExit('faded'));
    const timer = setTimeout(next, exit ? FADE_MS : STAY_MS);
    return () => clearTimeout(timer);
  }, [componentId, exit]);

  useEffect(() => {
    if (!(bar.current instanceof HTMLElement)) return;
    let isDrawn = false;
    return followDrags(bar.current, {
      takes: (distance) => distance > 0,
      onMove: (distance) => {
        isDrawn ||= distance >= SWIPE;
        if (isDrawn) setExit('drawn');
      },
      onEnd: () => {
        if (isDrawn) void dismissOverlay(componentId);
      },
    });
  }, [bar, componentId]);

  // Listens before the bar is painted: a tap may come right after.
  useLayoutEffect(() => {
    const openBefore = Navigation.openIds(); // without screens that were closing already
    const own = [componentId, sourceScreen];
    const leave = () => void dismissOverlay(componentId);
    const subscriptions = [
      Navigation.on('willAppear', (screen) => own.includes(screen.componentId) || leave()),
      Navigation.on('didDisappear', (screen) => {
        if (openBefore.includes(screen.componentId) && !own.includes(screen.componentId)) leave();
      }),
      ...(sourceScreen ? (['tabPress', NavigationEvents.NAVIGATE_TO_TAB] as const) : []).map((event) =>
        DeviceEvents.addListener(event, leave),
      ),
    ];
    document.addEventListener('input', leave); // the bar would cover what is suggested above the field
    return () => {
      document.removeEventListener('input', leave);
      for (const subscription of subscriptions) subscription.remove();
    };
  }, [componentId, sourceScreen]);

  const undo = () => {
    undone.current = onAction;
    setExit('faded');
  };
  return { exit, undo };
}
