const USUAL = 16; // points of the page's own text size

/** By how much texts are larger than usual: 2 for someone who has chosen "200 %". */
export function getTextScale(): number {
  const root = globalThis.document?.documentElement;
  return root ? Number.parseFloat(getComputedStyle(root).fontSize) / USUAL : 1;
}

/** No event says that the text size has changed, but an element that is measured in it changes too. */
export function addTextScaleListener(listener: () => void) {
  const gauge = document.documentElement.appendChild(document.createElement('div'));
  Object.assign(gauge.style, { position: 'absolute', top: '0', width: '1rem' });
  new ResizeObserver(listener).observe(gauge);
  return { remove: () => gauge.remove() };
}
