/**
 * Screens that are put together behind the page's still picture, so that nobody sees them half drawn.
 */
import { afterPaint, whenVisible } from '@platform/device/after_paint';
import { Watchers } from '@platform/device/watchers';
import { useLayoutEffect, useSyncExternalStore } from 'react';
import { navigationView } from './navigation';

/** How long the screens stay unseen at most, in milliseconds. Then they show as they are. */
const PATIENCE_MS = 3000;

let missingParts = 0;
let works = 0;
const watchers = new Watchers();
let waitingForParts: (() => void)[] = [];

/**
 * Keeps the screens unseen until the work has ended, well or not, and no part is missing any more. Overlays, alerts and
 * the cover of a locked app show all the same. Returns the work.
 */
export function showWhole<Result>(work: Promise<Result>): Promise<Result> {
  changeWorks(1);
  void whenWhole(PATIENCE_MS, work).then(() => changeWorks(-1));
  return work;
}

/** For a component that draws nothing yet, or only a placeholder, since it waits for its data or its code. */
export function useMissingPart(isMissing: boolean) {
  useLayoutEffect(() => {
    if (!isMissing) return;
    missingParts++;
    return () => {
      missingParts--;
      if (!missingParts) queueMicrotask(tellIfWhole);
    };
  }, [isMissing]);
}

export const areScreensUnseen = () => works > 0;

export const useAreScreensUnseen = () => useSyncExternalStore(watchers.watch, areScreensUnseen);

/**
 * Resolves when the screens are seen and painted, for work that would delay them. After `PATIENCE_MS` it no longer
 * waits for them, since a locked app may stay unseen for hours.
 */
export async function whenSeen(): Promise<void> {
  await new Promise<void>((resolve) => {
    const end = () => {
      clearTimeout(timer);
      stopWatching();
      resolve();
    };
    const look = () => {
      if (!works) end();
    };
    const timer = setTimeout(end, PATIENCE_MS);
    const stopWatching = watchers.watch(look);
    look();
  });
  await afterPaint();
}

/** Does the work so many milliseconds after `whenSeen`. Gives a function that calls it off. */
export function afterSeen(delay: number, work: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isCalledOff = false;
  void whenSeen().then(() => {
    if (!isCalledOff) timer = setTimeout(work, delay);
  });
  return () => {
    isCalledOff = true;
    clearTimeout(timer);
  };
}

/** Resolves when the work has ended and no part is missing any more, or after `patience` milliseconds. */
export async function whenWhole(patience: number, work: Promise<unknown> = Promise.resolve()): Promise<void> {
  let isLate = false;
  const late = outlast(patience).then(() => {
    isLate = true;
  });
  await Promise.race([work.catch(() => {}), late]);
  await Promise.race([nextFrame(), late]); // what has come may miss parts, and says so only when it is drawn
  while (missingParts && !isLate) {
    await Promise.race([new Promise<void>((resolve) => waitingForParts.push(resolve)), late]);
  }
}

/**
 * Called when the last part has come, but before the browser paints it: so whoever waits can show it in the same frame.
 * If that part has itself brought parts that miss something, the waiting goes on.
 */
function tellIfWhole() {
  if (missingParts) return;
  const waiting = waitingForParts;
  waitingForParts = [];
  for (const tell of waiting) tell();
}

/** A hidden page has no frames: there, the timer alone gives React the time to draw. */
async function nextFrame() {
  await afterPaint();
  await new Promise((resolve) => setTimeout(resolve));
}

function changeWorks(by: number) {
  works += by;
  watchers.tell();
}

/**
 * Resolves after `patience` milliseconds, which begin once the page is visible. If the app is locked at their end, they
 * begin again.
 */
async function outlast(patience: number) {
  do {
    await whenVisible();
    await new Promise((resolve) => setTimeout(resolve, patience));
  } while (navigationView.display().locks.length);
}
