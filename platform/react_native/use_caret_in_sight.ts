import { isRecent } from '@platform/device/clock';
import { type RefObject, useEffect } from 'react';

/** A field that gets lower may get too low at first. After so many milliseconds it has its final height. */
const SETTLED_MS = 500;

/**
 * Keeps the line with the caret in sight when a text field of several lines, or what it lies in, gets lower. Browsers
 * only scroll to a caret that moves.
 */
export function useCaretInSight(field: RefObject<unknown>): void {
  useEffect(() => {
    const element = field.current;
    const around = element instanceof HTMLTextAreaElement && element.parentElement;
    if (!around) return;
    const boxes = [element, around];
    let heights = boxes.map(() => 0);
    let loweredAt = 0;
    const observer = new ResizeObserver(() => {
      const before = heights;
      heights = boxes.map(({ clientHeight }) => clientHeight);
      if (heights.some((height, index) => height < (before[index] ?? 0))) loweredAt = Date.now();
      if (isRecent(loweredAt, SETTLED_MS) && document.activeElement === element) showCaret(element, around);
    });
    for (const box of boxes) observer.observe(box);
    return () => observer.disconnect();
  }, [field]);
}

function showCaret(field: HTMLTextAreaElement, around: HTMLElement) {
  const bottom = heightOf(field, field.value.slice(0, field.selectionEnd));
  const top = bottom - heightOf(field, '');
  // Browsers may also have scrolled too far: they go back to where a field of that height was scrolled to before.
  field.scrollTop = Math.max(Math.min(field.scrollTop, top), bottom - field.clientHeight);
  const hidden = field.getBoundingClientRect().top + bottom - field.scrollTop - around.getBoundingClientRect().bottom;
  if (hidden > 0) around.scrollTop += hidden;
}

/** How high a field is with another text, such as that up to the caret: no browser tells where a field's caret lies. */
function heightOf(field: HTMLTextAreaElement, text: string) {
  const twin = document.createElement('textarea');
  twin.className = field.className;
  twin.style.cssText = field.style.cssText; // such as the size of its letters on an iPhone
  twin.value = text;
  const width = `${field.offsetWidth}px`;
  Object.assign(twin.style, { height: '0', minHeight: '0', position: 'absolute', visibility: 'hidden', width });
  field.after(twin);
  const { scrollHeight } = twin;
  twin.remove();
  return scrollHeight;
}
