/** Where the posts on screen end. What must not cover the composer below them stands above that line. */
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { type RefObject, useLayoutEffect, useState } from 'react';
import type { ViewInstance } from 'react-native';

interface List {
  element: Element;
  isInFront: () => boolean;
}

const lists = new Set<List>();

/** Makes a list of posts known while its screen is drawn. */
export function useAsPosts(view: RefObject<ViewInstance | null>) {
  const isInFront = useIsInFront();
  useLayoutEffect(() => {
    if (!(view.current instanceof Element)) return;
    const list = { element: view.current, isInFront };
    lists.add(list);
    return () => void lists.delete(list);
  }, [view, isInFront]);
}

/**
 * How high the part of the window below the posts is, with the composer and an open keyboard. It is undefined if the
 * screen in front has no posts with something below them.
 */
export function useRoomBelowPosts(): number | undefined {
  const [room, setRoom] = useState<number>();
  useLayoutEffect(() => {
    const element = [...lists].find(({ isInFront }) => isInFront())?.element;
    if (!element) return;
    const measure = () =>
      setRoom(document.body.getBoundingClientRect().bottom - element.getBoundingClientRect().bottom);
    measure();
    const observer = new ResizeObserver(measure); // the list gives way to whatever grows below it
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return room;
}
