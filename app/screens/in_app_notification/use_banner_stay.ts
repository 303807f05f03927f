import { followDrags } from '@platform/react_native/drags';
import { type RefObject, useEffect, useState } from 'react';
import type { ViewInstance } from 'react-native';
import { dismissOverlay } from '@/navigation/navigation';

export const SLIDE_MS = 300;
const STAY_MS = 5000;
/** Milliseconds from the start of the closing animation until the banner is removed. Until then it holds its place. */
const LEAVE_MS = 500;
/** How far the user must swipe the banner up to close it. */
const SWIPE = 20;

/** Returns whether the banner is closing. It closes after `STAY_MS`, or when the user swipes it up. */
export function useBannerStay(banner: RefObject<ViewInstance | null>, componentId: string): boolean {
  const [leavesIn, leaveIn] = useState<number>();

  useEffect(() => {
    const next = () => (leavesIn ? void dismissOverlay(componentId) : leaveIn(LEAVE_MS));
    const timer = setTimeout(next, leavesIn ?? STAY_MS);
    return () => clearTimeout(timer);
  }, [componentId, leavesIn]);

  useEffect(() => {
    if (!(banner.current instanceof HTMLElement)) return;
    return followDrags(banner.current, {
      takes: (distance) => distance < 0,
      onMove: (distance) => distance <= -SWIPE && leaveIn(SLIDE_MS),
      onEnd: () => {},
    });
  }, [banner]);
  return leavesIn !== undefined;
}
