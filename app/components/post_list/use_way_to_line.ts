import { afterPaint } from '@platform/device/after_paint';
import { focusedPlace, returnFocus } from '@platform/navigation/use_returning_focus';
import { Platform } from '@platform/react_native/platform';
import { type RefObject, useCallback, useEffect, useState } from 'react';
import type { ViewInstance } from 'react-native';
import type { ReverseListHandle } from '@/components/list/ReverseList';
import { START_OF_NEW_MESSAGES } from '@/utils/post/post_list';

/** The distance from the upper edge at which `MoreMessages` doesn't cover the "New Messages" line. */
const BELOW_BANNER = Platform.OS === 'ios' ? 45 : 0;

interface Surroundings {
  view: RefObject<ViewInstance | null>;
  /** Whether the first new message is in the list. Until then, the line stands above the oldest one that is. */
  hasFirst: boolean;
  /** Adds older posts, as many as may be missing. Undefined while the last ones are on their way into the list. */
  onOlder?: (missing: number) => void;
}

/**
 * Gives a function that leads to the first new message. While that isn't in the list, it goes on with all that is added,
 * until the user scrolls by themselves. It takes the number of messages that may be missing.
 */
export function useWayToLine(
  list: RefObject<ReverseListHandle | null>,
  { view, hasFirst, onOlder }: Surroundings,
): (missing: number) => void {
  const [missing, setMissing] = useState<number>();
  const isOnWay = missing !== undefined;
  const scroll = useCallback(
    () => list.current?.scrollToKey(START_OF_NEW_MESSAGES, { block: 'start', offset: BELOW_BANNER, animated: true }),
    [list],
  );

  useEffect(() => {
    if (missing === undefined || !onOlder) return;
    scroll();
    if (!hasFirst) return void onOlder(missing);
    setMissing(undefined);
    void afterPaint().then(() => view.current instanceof Element && focusFirstNew(view.current));
  }, [missing, hasFirst, onOlder, scroll, view]);

  useEffect(() => {
    if (!isOnWay || !(view.current instanceof Element)) return;
    const { current } = view;
    const stop = () => setMissing(undefined);
    const names = ['touchstart', 'wheel', 'keydown'];
    for (const name of names) current.addEventListener(name, stop, { passive: true });
    return () => {
      for (const name of names) current.removeEventListener(name, stop);
    };
  }, [isOnWay, view]);

  return setMissing;
}

/**
 * Keys and screen readers go on from the first new message. Whoever has gone elsewhere meanwhile, as to the composer,
 * stays there.
 */
function focusFirstNew(view: Element) {
  const place = focusedPlace();
  const isHere = place && (view.contains(place.element) || place.element.contains(view));
  const first = view.querySelector<HTMLElement>(`[data-key="${START_OF_NEW_MESSAGES}"] ~ li article`);
  if (isHere && first) returnFocus({ ...place, element: first });
}
