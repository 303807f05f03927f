import { type RefObject, useEffect } from 'react';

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
    const observer = new ResizeObserver(() => {
      const before = heights;
      heights = boxes.map(({ clientHeight }) => clientHeight);
      const isLower = heights.some((height, index) => height < (before[index] ?? 0));
      if (isLower && document.activeElement === element) showCaret(element, around);
    });
    for (const box of boxes) observer.observe(box);
    return () => observer.disconnect();
  }, [field]);
}

function showCaret(field: HTMLTextAreaElement, around: HTMLElement) {
  const bottom = heightUpToCaret(field);
  field.scrollTop = Math.max(field.scrollTop, bottom - field.clientHeight);
  const hidden = field.getBoundingClientRect().top + bottom - field.scrollTop - around.getBoundingClientRect().bottom;
  if (hidden > 0) around.scrollTop += hidden;
}

/** Where a field's text ends if it is cut behind the caret: no browser tells where a field's caret lies. */
function heightUpToCaret(field: HTMLTextAreaElement) {
  const twin = document.createElement('textarea');
  twin.className = field.className;
  twin.value = field.value.slice(0, field.selectionEnd);
  const width = `${field.offsetWidth}px`;
  Object.assign(twin.style, { height: '0', minHeight: '0', position: 'absolute', visibility: 'hidden', width });
  field.after(twin);
  const { scrollHeight } = twin;
  twin.remove();
  return scrollHeight;
}
