import { afterPaint } from '@platform/device/after_paint';

/** How long people need to recognise something new, or to hold back a finger that is already on its way. */
const RECOGNISED_MS = 500;

export interface Point {
  x: number;
  y: number;
}

/** Where and when a finger has landed. The time is that of the event, since a busy page handles the event later. */
export interface Landing extends Point {
  time: number;
}

/**
 * When an element has last come, gone or been moved by its list. The change counts for all that is in the element too.
 * React inserts a screen, a sheet or a message as a whole, so there are few entries. Other changes only alter how
 * something looks, and aren't noted.
 */
const changes = new WeakMap<Node, { paintedAt: number; movedUp?: number }>();

/**
 * Elements that came while another one was removed from the same parent, such as a banner that replaces another one.
 */
const successors = new WeakSet<Node>();

/** `data-unseen` says whether a screen is still being put together, and `data-top` where a row lies in its list. */
const SIGNS = ['data-top', 'data-unseen', 'inert'];

export function watchChanges() {
  const note = (records: MutationRecord[]) => {
    const gone = new Set(records.flatMap(({ removedNodes }) => [...removedNodes]));
    const come = records.flatMap(changedBy).filter((node) => !gone.delete(node)); // else React has only moved it
    noteChange([...come, ...[...gone].filter((node) => !hasClosed(node))]);
    const emptied = records.filter(({ removedNodes }) => [...removedNodes].some((node) => gone.has(node)));
    const places = new Set<Node | null>(emptied.map(({ target }) => target));
    for (const node of come) if (places.has(node.parentNode)) successors.add(node);
  };
  new MutationObserver(note).observe(document, { attributeFilter: SIGNS, childList: true, subtree: true });
}

/** Whether the node was inert when it went, like a screen that slides away: people have known since then what is below. */
const hasClosed = (node: Node) => node instanceof HTMLElement && node.inert;

/** The nodes that have come or changed. A part that is no longer inert isn't among them: people know it from before. */
function changedBy({ addedNodes, attributeName, target }: MutationRecord) {
  const isOpenAgain = attributeName === 'inert' && !(target as HTMLElement).inert;
  return attributeName && !isOpenAgain ? [target] : [...addedNodes];
}

/**
 * Lists call this when they move their rows though nobody scrolls, as they do for a new message. With `movedUp`, in
 * pixels, a row can still be pressed if it lay under the finger before the move too.
 */
export function noteChange(nodes: readonly Node[], movedUp?: number) {
  const change = { paintedAt: Number.POSITIVE_INFINITY, movedUp };
  for (const node of nodes) changes.set(node, change);
  void afterPaint().then(() => {
    change.paintedAt = performance.now();
  });
}

/**
 * Whether an element has stood under the finger for long enough to be recognised. Changes inside the element don't
 * count.
 */
export function hasStood(element: Element, finger: Landing): boolean {
  for (let around: Element | null = element; around; around = around.parentElement) {
    if (!isNew(around, finger)) continue;
    const movedUp = changes.get(around)?.movedUp;
    if (!movedUp || !element.contains(document.elementFromPoint(finger.x, finger.y - movedUp))) return false;
  }
  return true;
}

/**
 * Whether the element, or one around it, has just taken the place of another one. The former one covered what lies
 * below too, so the tap can't be meant for anything there.
 */
export function hasJustFollowed(element: Element | null, finger: Landing): boolean {
  if (!element) return false;
  return (successors.has(element) && isNew(element, finger)) || hasJustFollowed(element.parentElement, finger);
}

const isNew = (node: Node, { time }: Landing) => time - (changes.get(node)?.paintedAt ?? 0) < RECOGNISED_MS;
