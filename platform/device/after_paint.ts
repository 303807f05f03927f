/** For work that shouldn't hold up what has just been drawn. A page that is hidden paints nothing, and doesn't wait. */
export const afterPaint = () =>
  new Promise<void>((resolve) => {
    if (globalThis.document?.visibilityState === 'visible') requestAnimationFrame(() => setTimeout(resolve));
    else resolve();
  });
