/** Asks before the browser leaves the page, for what would end with it. An iPhone's browser never asks. */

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
