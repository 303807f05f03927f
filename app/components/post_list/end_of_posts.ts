/** Where the posts on screen end. What must not cover the composer below them stands on that line. */
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { type RefObject, useLayoutEffect, useState } from 'react';
import type { ViewInstance } from 'react-native';

interface List {
  element: Element;
  isInFront: () => boolean;
}

const lists = new Set<List>();
/** Called when a list comes or goes, as with another channel. */
const followers = new Set<() => void>();

/** Makes a list of posts known while it is drawn. */
export function useAsPosts(view: RefObject<ViewInstance | null>) {
  const isInFront = useIsInFront();
  useLayoutEffect(() => {
    if (!(view.current instanceof Element)) return;
    const list = { element: view.current, isInFront };
    const change = (act: 'add' | 'delete') => {
      lists[act](list);
      for (const follow of followers) follow();
    };
    change('add');
    return () => change('delete');
  }, [view, isInFront]);
}

/**
 * The `bottom` with which an overlay's view would stand on the composer, also when that grows or the keyboard opens. It
 * is undefined if the screen in front isn't a channel or thread.
 */
export function useEndOfPosts(view: RefObject<ViewInstance | null>): number | undefined {
  const [bottom, setBottom] = useState<number>();
  useLayoutEffect(() => {
    const frame = view.current instanceof HTMLElement && view.current.offsetParent;
    if (!frame) return;
    const measure = () => {
      const list = [...lists].find(({ isInFront }) => isInFront())?.element;
      if (list) setBottom(frame.getBoundingClientRect().bottom - list.getBoundingClientRect().bottom);
    };
    const sizes = new ResizeObserver(measure); // a list gives way to whatever grows below it
    const follow = () => {
      sizes.disconnect();
      for (const { element } of lists) sizes.observe(element);
      measure();
    };
    follow();
    followers.add(follow);
    return () => {
      followers.delete(follow);
      sizes.disconnect();
    };
  }, [view]);
  return bottom;
}
