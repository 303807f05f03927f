import { Listeners } from './listeners';

interface WindowDimensions {
  width: number;
  height: number;
}

const listeners = new Listeners<WindowDimensions>();
let known: WindowDimensions | undefined;

/**
 * The window without the browser's bars. An open keyboard lies over it and doesn't change it. Measured only when the
 * size changes, since each time the browser must first lay out the whole page.
 */
export function getWindowDimensions(): WindowDimensions {
  if (!known) {
    known = measure();
    globalThis.window?.addEventListener('resize', compare);
  }
  return known;
}

function measure(): WindowDimensions {
  const { clientWidth = 0, clientHeight = 0 } = globalThis.document?.documentElement ?? {};
  return { width: clientWidth, height: clientHeight };
}

/** Calls the listener when the window's size has changed. */
export function addDimensionsListener(listener: (dimensions: WindowDimensions) => void) {
  getWindowDimensions();
  return listeners.add(listener);
}

function compare() {
  const next = measure();
  if (next.width === known?.width && next.height === known.height) return;
  known = next;
  listeners.tell(next);
}
