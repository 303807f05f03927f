import { Navigation } from '@platform/navigation/navigation';
import { followDrags } from '@platform/react_native/drags';
import { type RefObject, useEffect, useRef, useState } from 'react';
import type { ViewInstance } from 'react-native';
import { Navigation as NavigationEvents } from '@/constants';
import { dismissOverlay } from '@/navigation/navigation';
import type { SnackBarProps } from '@/navigation/snack_bar';
import { DeviceEvents } from '@/utils/device_events';

const STAY_MS = 3000;
export const FADE_MS = 200;
/** How far down the bar is drawn until it goes. */
const SWIPE = 20;

interface Props extends Pick<SnackBarProps, 'onAction' | 'sourceScreen'> {
  componentId: string;
}

/**
 * The bar fades after a while, or when it has undone what it tells of. It can be drawn away, and goes at once with a
 * change of screens.
 */
export function useBarStay(bar: RefObject<ViewInstance | null>, { componentId, onAction, sourceScreen }: Props) {
  const [exit, setExit] = useState<'faded' | 'drawn'>();
  const undone = useRef<() => void>(undefined);
  useEffect(() => () => undone.current?.(), []); // however the bar goes

  useEffect(() => {
    if (exit === 'drawn') return; // as long as the finger holds it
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

  useEffect(() => {
    const openBefore = Navigation.openIds(); // others may still be on their way out, which is no news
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
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, [componentId, sourceScreen]);

  const undo = () => {
    undone.current = onAction;
    setExit('faded');
  };
  return { exit, undo };
}
