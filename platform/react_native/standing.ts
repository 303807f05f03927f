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

/** What has come as something else went from the same parent, such as a banner that follows another one. */
const successors = new WeakSet<Node>();

/** `data-unseen` says whether a screen is still being put together, and `data-top` where a row lies in its list. */
const SIGNS = ['data-top', 'data-unseen', 'inert'];

export function watchChanges() {
  const note = (records: MutationRecord[]) => {
    const gone = new Set(records.flatMap(({ removedNodes }) => [...removedNodes]));
    const come = records.flatMap(changedBy).filter((node) => !gone.delete(node)); // else React has only moved it
    noteChange([...come, ...gone]);
    const emptied = records.filter(({ removedNodes }) => [...removedNodes].some((node) => gone.has(node)));
    const places = new Set<Node | null>(emptied.map(({ target }) => target));
    for (const node of come) if (places.has(node.parentNode)) successors.add(node);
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
    if (!isNew(around, finger)) continue;
    const movedUp = changes.get(around)?.movedUp;
    if (!movedUp || !element.contains(document.elementFromPoint(finger.x, finger.y - movedUp))) return false;
  }
  return true;
}

/** Whether an element has just taken the place of another one, which covered what lies below as well. */
export function hasJustFollowed(element: Element | null, finger: Landing): boolean {
  if (!element) return false;
  return (successors.has(element) && isNew(element, finger)) || hasJustFollowed(element.parentElement, finger);
}

const isNew = (node: Node, { time }: Landing) => time - (changes.get(node)?.paintedAt ?? 0) < RECOGNISED_MS;
