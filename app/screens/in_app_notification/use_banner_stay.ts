import { followDrags } from '@platform/react_native/drags';
import { type RefObject, useEffect, useState } from 'react';
import type { ViewInstance } from 'react-native';
import { dismissOverlay } from '@/navigation/navigation';

export const SLIDE_MS = 300;
const STAY_MS = 5000;
/** Milliseconds from the start of the closing animation until the banner is removed. */
const LEAVE_MS = 1000;
/** How far the user must swipe the banner up to close it. */
const SWIPE = 20;

/** Returns whether the banner is closing. It closes after `STAY_MS`, or when the user swipes it up. */
export function useBannerStay(banner: RefObject<ViewInstance | null>, componentId: string): boolean {
  const [isLeaving, setLeaving] = useState(false);

  useEffect(() => {
    const next = () => (isLeaving ? void dismissOverlay(componentId) : setLeaving(true));
    const timer = setTimeout(next, isLeaving ? LEAVE_MS : STAY_MS);
    return () => clearTimeout(timer);
  }, [componentId, isLeaving]);

  useEffect(() => {
    if (!(banner.current instanceof HTMLElement)) return;
    return followDrags(banner.current, {
      takes: (distance) => distance < 0,
      onMove: (distance) => distance <= -SWIPE && setLeaving(true),
      onEnd: () => {},
    });
  }, [banner]);
  return isLeaving;
}
