/**
 * Resolves when the next frame is painted, for work that shouldn't hold it up. Resolves early when the page is hidden,
 * since it paints nothing then.
 */
export const afterPaint = () =>
  new Promise<void>((resolve) => {
    if (globalThis.document?.visibilityState !== 'visible') return resolve();
    const end = () => {
      document.removeEventListener('visibilitychange', end);
      setTimeout(resolve);
    };
    document.addEventListener('visibilitychange', end);
    requestAnimationFrame(end);
  });

/** Resolves when the page can be seen: a browser may load it in a tab behind others. */
export async function whenVisible(): Promise<void> {
  while (globalThis.document?.visibilityState === 'hidden') {
    await new Promise((resolve) => document.addEventListener('visibilitychange', resolve, { once: true }));
  }
}
