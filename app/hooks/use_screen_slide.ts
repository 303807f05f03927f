import { movementMs } from '@platform/device/reduced_motion';
import { Navigation } from '@platform/navigation/navigation';
import { areScreensUnseen } from '@platform/navigation/whole_view';
import { Platform } from '@platform/react_native/platform';
import { useEffect, useRef } from 'react';
import type { ViewInstance } from 'react-native';

const DURATION_MS = Platform.select({ ios: 350, android: 250 });
const LEFT = 'translateX(-100%)';
const MIDDLE = 'translateX(0)';
const RIGHT = 'translateX(100%)';

/**
 * Returns a ref for a screen's content, which slides to the left while another screen covers it. With `enters` it also
 * slides in from the right when the screen opens.
 */
export function useScreenSlide(componentId: string, { enters = true } = {}) {
  const content = useRef<ViewInstance>(null);
  const isAway = useRef(false);

  useEffect(() => {
    const slide = (from: string, to: string) => {
      const timing = { duration: movementMs(DURATION_MS), easing: 'ease-in-out', fill: 'forwards' } as const;
      if (content.current instanceof HTMLElement) content.current.animate({ transform: [from, to] }, timing);
    };
    const subscriptions = [
      Navigation.on('didDisappear', (event) => {
        // A login that has taken the place of another one has the same id, and stays.
        if (event.componentId !== componentId || Navigation.openIds()[0] === componentId) return;
        isAway.current = true;
        slide(MIDDLE, LEFT);
      }),
      Navigation.on('willAppear', (event) => {
        if (event.componentId !== componentId || !isAway.current) return;
        isAway.current = false;
        slide(LEFT, MIDDLE);
      }),
    ];
    if (enters && !isAway.current && !areScreensUnseen()) slide(RIGHT, MIDDLE);
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, [componentId, enters]);
  return content;
}
