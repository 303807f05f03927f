import { setTimeout as wait } from 'node:timers/promises';
import type { Locator, Page } from 'playwright';

/** A touch presses nothing that has come, or has left its place, less than half a second ago. A frame comes on top. */
const PACE_MS = 550;
/** What changes all the time is touched after so many changes. */
const PATIENCE = 10;
const lastTaps = new WeakMap<Page, number>();
let isKept = false;

declare global {
  /** Resolves when somebody can have recognised an element. */
  var recognise: (element: Element | null) => Promise<void>;
}

/** From now on `tap()` keeps the pace of a person, on all pages. Call it for each browser, before it opens the app. */
export function keepPace(page: Page): void {
  void page.context().addInitScript(watchChanges, { paceMs: PACE_MS, patience: PATIENCE });
  if (isKept) return;
  isKept = true;
  const everyLocator: Locator = Object.getPrototypeOf(page.locator('html'));
  const { tap } = everyLocator;
  everyLocator.tap = async function (this: Locator, options) {
    const since = Date.now() - (lastTaps.get(this.page()) ?? 0);
    if (since < PACE_MS) await wait(PACE_MS - since);
    await this.waitFor({ timeout: options?.timeout });
    await this.evaluate((element) => globalThis.recognise?.(element));
    await tap.call(this, options);
    lastTaps.set(this.page(), Date.now());
  };
}

/** Runs in the page, and so uses nothing from outside itself. */
function watchChanges({ paceMs, patience }: { paceMs: number; patience: number }) {
  const changes = new WeakMap<Node, number>();
  const note = (records: MutationRecord[]) => {
    const set = (time: number) => {
      for (const { target } of records) changes.set(target, time);
    };
    set(Number.POSITIVE_INFINITY);
    // The app notes the same time, and may be told of it later.
    requestAnimationFrame(() => setTimeout(() => setTimeout(() => set(performance.now()))));
  };
  const attributeFilter = ['data-top', 'data-unseen', 'inert'];
  new MutationObserver(note).observe(document, { attributeFilter, childList: true, subtree: true });

  const changedAt = (node: Node | null): number =>
    node ? Math.max(changes.get(node) ?? 0, changedAt(node.parentNode)) : 0;
  globalThis.recognise = async (element) => {
    for (let looks = 0; looks < patience; looks++) {
      const left = changedAt(element) + paceMs - performance.now();
      if (left > 0) await new Promise((resolve) => setTimeout(resolve, Math.min(left, paceMs)));
    }
  };
}
