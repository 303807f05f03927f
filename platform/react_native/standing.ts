import { afterPaint } from '@platform/device/after_paint';

/** So long it takes to recognise something, and to hold back a finger that is on its way. */
const RECOGNISED_MS = 500;

export interface Point {
  x: number;
  y: number;
}

/** A finger that lands, at the time of its event: a busy page hears of it later. */
export interface Landing extends Point {
  time: number;
}

/**
 * When something has come, gone or moved, with all that is in it. React inserts a screen, a sheet or a message as one, so
 * there are few. All else that changes is the look of something.
 */
const changes = new WeakMap<Node, { paintedAt: number; movedUp?: number }>();

/** `data-unseen` says whether a screen is still being put together, and `data-top` where a row lies in its list. */
const SIGNS = ['data-top', 'data-unseen', 'inert'];

export function watchChanges() {
  const note = (records: MutationRecord[]) => {
    const gone = new Set(records.flatMap(({ removedNodes }) => [...removedNodes]));
    const come = records.flatMap(changedBy).filter((node) => !gone.delete(node)); // else React has only moved it
    noteChange([...come, ...gone]);
  };
  new MutationObserver(note).observe(document, { attributeFilter: SIGNS, childList: true, subtree: true });
}

/** What lies open again is known from before. */
function changedBy({ addedNodes, attributeName, target }: MutationRecord) {
  const isOpenAgain = attributeName === 'inert' && !(target as HTMLElement).inert;
  return attributeName && !isOpenAgain ? [target] : [...addedNodes];
}

/** Lists call it when they move their rows without being scrolled, as they do for a new message. */
export function noteChange(nodes: readonly Node[], movedUp?: number) {
  const change = { paintedAt: Number.POSITIVE_INFINITY, movedUp };
  for (const node of nodes) changes.set(node, change);
  void afterPaint().then(() => {
    change.paintedAt = performance.now();
  });
}

/** Whether an element has stood under the finger for long enough to be recognised. What is in it doesn't count. */
export function hasStood(element: Element, finger: Landing): boolean {
  for (let around: Element | null = element; around; around = around.parentElement) {
    const { paintedAt = 0, movedUp } = changes.get(around) ?? {};
    const isNew = finger.time - paintedAt < RECOGNISED_MS;
    if (isNew && !(movedUp && element.contains(document.elementFromPoint(finger.x, finger.y - movedUp)))) return false;
  }
  return true;
}
