import { flushSync } from 'react-dom';

const waiting = new Set<() => void>();

/** Runs an update with all others that come before the next frame, in one rendering that this frame shows. */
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

/** A hidden page has no frames. */
function requestFrame(run: () => void) {
  if (document.visibilityState === 'hidden') setTimeout(run);
  else requestAnimationFrame(run);
}
