import { type RefObject, useEffect, useRef, useState } from 'react';
import type { TextInstance } from 'react-native';

/**
 * For a text of one line. Returns its `ref`, and a font size that is `points` at the usual text size and grows with the
 * text size as long as the text fits into a window with `margin` on both sides.
 */
export function useFittingSize(text: string, points: number, margin: number): [RefObject<TextInstance | null>, string] {
  const element = useRef<TextInstance>(null);
  const [ems, setEms] = useState(1);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each `text` has its own width.
  useEffect(() => {
    const measure = () => element.current instanceof HTMLElement && setEms(widthInEms(element.current));
    measure();
    void document.fonts.ready.then(measure);
  }, [text]);
  return [element, `min(${points / 16}rem, (100vw - ${2 * margin}px) / ${ems})`];
}

/** The width of the whole text, including what is cut off, as a multiple of its font size. */
function widthInEms(element: HTMLElement) {
  const range = document.createRange();
  range.selectNodeContents(element);
  return (range.getBoundingClientRect().width + 1) / Number.parseFloat(getComputedStyle(element).fontSize);
}
