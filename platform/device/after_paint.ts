/**
 * For work that shouldn't hold up what has just been drawn. A page that is hidden, or goes out of sight before its next
 * frame, paints nothing and doesn't wait.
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
