/** Milliseconds in which a sheet has closed, and after which screen readers know a new region. */
const PAUSE_MS = 500;
const STAY_MS = 10_000;
const SCREENS = ':is([role=main], [role=dialog], [role=alertdialog]):not([inert], [inert] *)';

export const AccessibilityInfo = {
  /** Lets screen readers say a text. It stands in the screen in front, since some hear nothing from behind that. */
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
