interface Insets {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

/** How much of the window's edges the screen's rounded corners, its camera and the system's bars cover, in pixels. */
export function getSafeAreaInsets(): Insets {
  if (!globalThis.document?.body) return { top: 0, right: 0, bottom: 0, left: 0 };
  const probe = document.createElement('div');
  const edges = ['top', 'right', 'bottom', 'left'].map((edge) => `env(safe-area-inset-${edge}, 0px)`);
  Object.assign(probe.style, { position: 'fixed', visibility: 'hidden', padding: edges.join(' ') });
  document.body.append(probe);
  const { paddingTop, paddingRight, paddingBottom, paddingLeft } = getComputedStyle(probe);
  probe.remove();
  const [top = 0, right = 0, bottom = 0, left = 0] = [paddingTop, paddingRight, paddingBottom, paddingLeft].map(
    Number.parseFloat,
  );
  return { top, right, bottom, left };
}
