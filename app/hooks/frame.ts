import { flushSync } from 'react-dom';

const waiting = new Set<() => void>();

/** Runs a state update right before the next frame, in one rendering with all other updates that wait for it. */
export function updateInFrame(update: () => void): void {
  if (!waiting.size) requestFrame(runAll);
  waiting.add(update);
}

export const cancelUpdate = (update: () => void): boolean => waiting.delete(update);

function runAll() {
  const updates = [...waiting];
  waiting.clear();
  flushSync(() => {
    for (const update of updates) update();
  });
}

/** Uses a timer while the page is hidden, since the browser then calls no `requestAnimationFrame` callbacks. */
function requestFrame(run: () => void) {
  if (document.visibilityState === 'hidden') setTimeout(run);
  else requestAnimationFrame(run);
}
