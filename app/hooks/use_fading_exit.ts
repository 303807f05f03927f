import { useLayoutEffect, useRef } from 'react';
import type { ViewInstance } from 'react-native';

/** Returns a ref for a view. When the view is removed, a copy stays in its place and fades out in `duration` ms. */
export function useFadingExit(duration: number) {
  const view = useRef<ViewInstance>(null);
  useLayoutEffect(() => {
    const element = view.current;
    return () => {
      if (element instanceof HTMLElement) leavePicture(element, duration);
    };
  }, [duration]);
  return view;
}

function leavePicture(element: HTMLElement, duration: number) {
  const { offsetLeft, offsetTop, offsetWidth, parentElement } = element;
  const picture = element.cloneNode(true);
  if (!parentElement || !(picture instanceof HTMLElement)) return;
  picture.inert = true;
  picture.removeAttribute('data-testid');
  Object.assign(picture.style, {
    left: `${offsetLeft}px`,
    margin: '0',
    position: 'absolute',
    top: `${offsetTop}px`,
    width: `${offsetWidth}px`,
  });
  queueMicrotask(() => {
    if (element.isConnected) return; // `StrictMode` only tries the removal
    parentElement.append(picture);
    picture.animate({ opacity: [1, 0] }, duration).onfinish = () => picture.remove();
  });
}
