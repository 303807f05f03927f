const FAR_ENOUGH = 70;

interface Pull {
  /** Called with the share of the way that is done, from 0 to 1. */
  onMove(part: number): void;
  onPulled(): void;
}

/** Watches for a finger that drags a list beyond its beginning, until the returned function is called. */
export function followPull(list: HTMLElement, { onMove, onPulled }: Pull) {
  const ended = new AbortController();
  const options = { passive: true, signal: ended.signal };
  let start: number | undefined;
  let part = 0;

  const move = (next: number) => {
    part = Math.min(1, Math.max(0, next));
    onMove(part);
  };
  list.addEventListener(
    'touchstart',
    ({ touches }) => {
      start = touches.length === 1 && list.scrollTop <= 0 ? touches[0]?.clientY : undefined;
    },
    options,
  );
  list.addEventListener(
    'touchmove',
    ({ touches }) => {
      if (start === undefined) return;
      if (list.scrollTop > 0) start = undefined;
      const way = start === undefined ? 0 : (touches[0]?.clientY ?? start) - start;
      move((way * directionOf(list)) / FAR_ENOUGH);
    },
    options,
  );
  for (const name of ['touchend', 'touchcancel'] as const) {
    list.addEventListener(
      name,
      () => {
        const isPulled = start !== undefined && part === 1 && name === 'touchend';
        start = undefined;
        move(0);
        if (isPulled) onPulled();
      },
      options,
    );
  }
  return () => ended.abort();
}

/** An inverted list begins at its lower edge and is pulled upwards. */
const directionOf = (list: HTMLElement) => (new DOMMatrix(getComputedStyle(list).transform).d < 0 ? -1 : 1);
