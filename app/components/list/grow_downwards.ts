const ends = new WeakMap<Element, () => void>(); // by row, what ends keeping its upper edge in place

/**
 * When a row of a `ReverseList` grows, its lower edge normally stays in place. For `duration` ms after this call, and
 * for as long as something in the row still moves, the upper edge of the row around `element` does instead. Does nothing
 * outside of a `ReverseList`.
 */
export function growDownwards(element: Element, duration: number) {
  const viewport = element.closest('[data-reversed]');
  const row = element.closest('[data-key]');
  if (!viewport || !row) return;
  ends.get(row)?.(); // it has begun to grow once more
  let height = row.clientHeight;
  const keepUpperEdge = () => {
    if (!row.isConnected) return; // scrolled far away, which leaves its place as high as it was
    viewport.scrollTop += row.clientHeight - height;
    height = row.clientHeight;
  };
  const observer = new ResizeObserver(keepUpperEdge);
  const end = () => {
    keepUpperEdge(); // a busy device may have drawn nothing of late, and observes only what it draws
    observer.disconnect();
    ends.delete(row);
  };
  ends.set(row, end);
  observer.observe(row);
  setTimeout(async () => {
    await Promise.allSettled(transitionsIn(row).map(({ finished }) => finished));
    if (ends.get(row) === end) end();
  }, duration);
}

const transitionsIn = (element: Element) =>
  element.getAnimations({ subtree: true }).filter((animation) => animation instanceof CSSTransition);
