/**
 * Lets the browser ask the person before it leaves the page, as during a call, which would end with the page. An
 * iPhone's browser never asks.
 */

let isOpeningApp = false;

/** `isNeeded` says whether to ask. */
export function askBeforeLeaving(isNeeded: () => boolean): void {
  addEventListener('beforeunload', (event) => {
    if (isNeeded() && !isOpeningApp) event.preventDefault();
  });
}

/** Follows a link to another app, which browsers take for leaving the page. */
export function openApp(link: HTMLAnchorElement): void {
  isOpeningApp = true;
  link.click();
  isOpeningApp = false;
}
