import { setTimeout as wait } from 'node:timers/promises';
import type { Locator, Page } from 'playwright';

/** A tap that follows sooner, at the same place, is the second of a double tap to the app, and may press nothing. */
const PACE_MS = 500;
const lastTaps = new WeakMap<Page, number>();
let isKept = false;

/** From now on `tap()` keeps the pace of a person, on all pages. */
export function keepPace(page: Page): void {
  if (isKept) return;
  isKept = true;
  const everyLocator: Locator = Object.getPrototypeOf(page.locator('html'));
  const { tap } = everyLocator;
  everyLocator.tap = async function (this: Locator, options) {
    const since = Date.now() - (lastTaps.get(this.page()) ?? 0);
    if (since < PACE_MS) await wait(PACE_MS - since);
    await tap.call(this, options);
    lastTaps.set(this.page(), Date.now());
  };
}
