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
