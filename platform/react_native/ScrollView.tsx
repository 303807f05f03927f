import { prefersReducedMotion } from '@platform/device/reduced_motion';
import { useEffect, useLayoutEffect, useRef } from 'react';
import type { ScrollViewProps } from 'react-native';
import { ScrollView as WebScrollView } from 'react-native-web';
import { Keyboard } from './keyboard';
import type { Props } from './lean_element';
import { followScrolling, type ScrollHandlers } from './scroll_events';

/**
 * react-native-web's ScrollView, which reports a scroll but neither who began it nor when it ends. `ScrollWatcher` adds
 * both.
 */
export function ScrollView({ refreshControl, keyboardDismissMode, ...props }: ScrollViewProps) {
  const watcher = (
    <>
      {refreshControl}
      <ScrollWatcher props={props} dismissesKeyboard={(keyboardDismissMode ?? 'none') !== 'none'} />
    </>
  );
  return <WebScrollView {...(props as Props)} refreshControl={watcher} />;
}

/** It is drawn into the scrolling element, and finds it as its parent. */
function ScrollWatcher({ props, dismissesKeyboard }: { props: ScrollViewProps; dismissesKeyboard: boolean }) {
  const marker = useRef<HTMLSpanElement>(null);
  const latest = useRef({ props, dismissesKeyboard });
  useLayoutEffect(() => {
    latest.current = { props, dismissesKeyboard };
  });
  useEffect(() => {
    const scroller = marker.current?.parentElement;
    if (!scroller) return;
    scrollsCalmly(scroller);
    const onMouseDown = (event: MouseEvent) => {
      if (keepsFocus(event, scroller, latest.current.props.keyboardShouldPersistTaps)) event.preventDefault();
    };
    scroller.addEventListener('mousedown', onMouseDown);
    const end = followScrolling(scroller, () => {
      const handlers = latest.current.props as ScrollHandlers;
      if (!latest.current.dismissesKeyboard || !Keyboard.isVisible()) return handlers;
      const onScrollBeginDrag: ScrollHandlers['onScrollBeginDrag'] = (event) => {
        Keyboard.dismiss();
        handlers.onScrollBeginDrag?.(event);
      };
      return { ...handlers, onScrollBeginDrag };
    });
    return () => {
      end();
      scroller.removeEventListener('mousedown', onMouseDown);
    };
  }, []);
  return <span ref={marker} hidden />;
}

/**
 * The behaviour "smooth" also moves for people who have asked for less movement. For them, the element now jumps
 * instead.
 */
function scrollsCalmly(scroller: HTMLElement) {
  const scrollTo = scroller.scroll.bind(scroller);
  const scroll = (place: ScrollToOptions) =>
    scrollTo(prefersReducedMotion() ? { ...place, behavior: 'instant' } : place);
  Object.assign(scroller, { scroll });
}

/**
 * Whether a press leaves the focus in the text field, and so the keyboard open. It does as `keyboardShouldPersistTaps`
 * says.
 */
function keepsFocus(event: MouseEvent, scroller: HTMLElement, taps: ScrollViewProps['keyboardShouldPersistTaps']) {
  const { target } = event;
  if (!(target instanceof HTMLElement) || target === scroller) return false; // the scrollbar
  if (target.closest('input, textarea, select, [contenteditable]')) return false;
  if (taps === 'always') return true;
  return taps === 'handled' && Keyboard.isVisible() && target.closest('[tabindex], a, button') !== null;
}
