/** Resolves as soon as something is in the page, which is before it is painted and before React's later effects. */
export const whenDrawn = (isDrawn: () => boolean): Promise<void> =>
  new Promise((resolve) => {
    new MutationObserver((_changes, observer) => {
      if (!isDrawn()) return;
      observer.disconnect();
      resolve();
    }).observe(document, { childList: true, subtree: true });
  });
