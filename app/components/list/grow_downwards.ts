const watchers = new WeakMap<Element, ResizeObserver>(); // by row

/**
 * A row of a ReverseList that grows pushes its own beginning up and away. After this call the row round the element keeps
 * its upper edge in place instead, for so many milliseconds. Does nothing outside such a list.
 */
export function growDownwards(element: Element, duration: number) {
  const viewport = element.closest('[data-reversed]');
  const row = element.closest('[data-key]');
  if (!viewport || !row) return;
  let height = row.clientHeight;
  const observer = new ResizeObserver(() => {
    viewport.scrollTop += row.clientHeight - height;
    height = row.clientHeight;
  });
  watchers.get(row)?.disconnect();
  watchers.set(row, observer);
  observer.observe(row);
  setTimeout(() => observer.disconnect(), duration);
}
