import { followDrags } from '@platform/react_native/drags';
import { type RefObject, useEffect, useState } from 'react';
import type { ViewInstance } from 'react-native';
import { dismissOverlay } from '@/navigation/navigation';

export const SLIDE_MS = 300;
const STAY_MS = 5000;
/** From the start of its way out. */
const LEAVE_MS = 1000;
/** How far up the banner is drawn until it leaves. */
const SWIPE = 20;

/** Tells when the banner leaves: after a while, or when it is drawn up. */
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
