import { type RefObject, useEffect, useState } from 'react';
import { isTyping, Keyboard } from './keyboard';

const CLOSED = { height: 0, overlap: 0 };

/** How high the keyboard is, and how much of a component it covers. */
export function useKeyboardOverlap(component: RefObject<unknown>) {
  const [keyboard, setKeyboard] = useState(CLOSED);
  useEffect(() => {
    const measure = () => {
      const place = Keyboard.metrics();
      const element = component.current;
      const bottom = element instanceof Element ? element.getBoundingClientRect().bottom : 0;
      setKeyboard(place ? { height: place.height, overlap: Math.max(0, bottom - place.screenY) } : CLOSED);
    };
    // A frame later, when other components have made room for the keyboard too.
    const measureSoon = () => requestAnimationFrame(measure);
    const shown = Keyboard.addListener('keyboardDidShow', measureSoon);
    const hidden = Keyboard.addListener('keyboardDidHide', measureSoon);
    // It may be open already, as when somebody turns a tablet while typing. If nobody types, it is about to close.
    if (Keyboard.isVisible()) requestAnimationFrame(() => isTyping() && measure());
    return () => {
      shown.remove();
      hidden.remove();
    };
  }, [component]);
  return keyboard;
}
