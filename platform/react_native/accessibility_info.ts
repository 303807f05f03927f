/** Long enough for a sheet to close, and for screen readers to notice a new region. */
const PAUSE_MS = 500;
const STAY_MS = 10_000;
const SCREENS = ':is([role=main], [role=dialog], [role=alertdialog]):not([inert], [inert] *)';

export const AccessibilityInfo = {
  /**
   * Makes screen readers say a text. It is put into the screen in front, since some screen readers ignore all that lies
   * behind.
   */
  announceForAccessibility(text: string) {
    if (!globalThis.document) return; // on Node
    const region = document.createElement('div');
    region.role = 'status';
    Object.assign(region.style, unseen);
    setTimeout(() => [...document.querySelectorAll(SCREENS)].at(-1)?.append(region), PAUSE_MS);
    setTimeout(() => region.append(text), 2 * PAUSE_MS);
    setTimeout(() => region.remove(), STAY_MS);
  },
};

const unseen: Partial<CSSStyleDeclaration> = {
  height: '1px',
  opacity: '0',
  overflow: 'hidden',
  pointerEvents: 'none',
  position: 'absolute',
  width: '1px',
};
