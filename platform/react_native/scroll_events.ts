type ScrollHandler = (event: { nativeEvent: ReturnType<typeof measuresOf> }) => void;

export interface ScrollHandlers {
  onScrollBeginDrag?: ScrollHandler;
  onScrollEndDrag?: ScrollHandler;
  onMomentumScrollBegin?: ScrollHandler;
  onMomentumScrollEnd?: ScrollHandler;
}

const SCROLL_KEYS = new Set(['ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End', ' ']);
const INPUT_COUNTS_MS = 200; // a scroll is the user's when it begins within this time after an input was drawn
const STILL_MS = 150; // without a "scrollend" event, a scroll is over after this pause

/**
 * Calls the handlers for the phases of a scroll, until the returned function is called. A scroll by wheel, keys or
 * scrollbar counts as a drag too.
 */
export function followScrolling(scroller: HTMLElement, handlers: () => ScrollHandlers) {
  const ended = new AbortController();
  const options = { capture: true, passive: true, signal: ended.signal };
  const on = (name: string, listener: (event: Event) => void) => scroller.addEventListener(name, listener, options);
  const tell = (name: keyof ScrollHandlers) => handlers()[name]?.({ nativeEvent: measuresOf(scroller) });
  let phase: 'still' | 'dragged' | 'coasting' = 'still';
  let isTouched = false;
  let lastInput = Number.NEGATIVE_INFINITY;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const noteInput = () => {
    lastInput = Number.POSITIVE_INFINITY; // any scroll is the user's until two frames are drawn: that may take long
    const noteTime = () => {
      if (lastInput > 0) lastInput = performance.now();
    };
    requestAnimationFrame(() => requestAnimationFrame(noteTime));
  };
  const letGo = () => {
    if (phase !== 'dragged') return;
    phase = 'coasting';
    tell('onScrollEndDrag');
    tell('onMomentumScrollBegin');
  };
  const end = () => {
    if (isTouched) return;
    letGo();
    phase = 'still';
    tell('onMomentumScrollEnd');
  };
  const awaitEnd = () => {
    if ('onscrollend' in window) return;
    clearTimeout(timer);
    timer = setTimeout(end, STILL_MS);
  };
  const touch = (event: Event) => {
    isTouched = (event as TouchEvent).touches.length > 0;
    if (isTouched || phase === 'still') return;
    letGo();
    awaitEnd(); // `end` did nothing while the finger was down
  };

  for (const name of ['touchstart', 'touchend', 'touchcancel']) on(name, touch);
  on('wheel', noteInput);
  on('keydown', (event) => SCROLL_KEYS.has((event as KeyboardEvent).key) && noteInput());
  on('pointerdown', ({ target }) => {
    if (target === scroller) noteInput(); // the scrollbar
  });
  const onScroll = ({ target }: Event) => {
    if (target !== scroller) return;
    if (phase === 'still' && (isTouched || performance.now() - lastInput < INPUT_COUNTS_MS)) {
      phase = 'dragged';
      tell('onScrollBeginDrag');
    }
    lastInput = Number.NEGATIVE_INFINITY; // the next scroll may be the app's answer to this one
    awaitEnd();
  };
  // On the window, which hears of a scroll first, so that `onScrollBeginDrag` is called before the list's own
  // `onScroll`.
  window.addEventListener('scroll', onScroll, options);
  on('scrollend', ({ target }) => target === scroller && end());
  return () => {
    ended.abort();
    clearTimeout(timer);
  };
}

const measuresOf = (scroller: HTMLElement) => ({
  contentOffset: { x: scroller.scrollLeft, y: scroller.scrollTop },
  contentSize: { width: scroller.scrollWidth, height: scroller.scrollHeight },
  layoutMeasurement: { width: scroller.offsetWidth, height: scroller.offsetHeight },
});
