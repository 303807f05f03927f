const USUAL = 16; // points of the page's own text size
const USUAL_ON_IPHONE = 17; // points of a text in the system's font for reading
const MOST = 2; // an iPhone offers up to three times the usual size, for which a screen has no room

/** By how much texts are larger than usual: 2 for someone who has chosen "200 %". */
export function getTextScale(): number {
  const root = globalThis.document?.documentElement;
  return root ? Number.parseFloat(getComputedStyle(root).fontSize) / USUAL : 1;
}

/** No event says that the text size has changed, but an element that is measured in it changes too. */
export function addTextScaleListener(listener: () => void) {
  const gauge = addGauge();
  gauge.style.width = '1rem';
  new ResizeObserver(listener).observe(gauge);
  return { remove: () => gauge.remove() };
}

/** An iPhone doesn't give the chosen text size to pages, except to texts in this font of its system. */
export function followTextSizeOfIphone() {
  if (!CSS.supports('font', '-apple-system-body')) return;
  const gauge = addGauge();
  gauge.style.font = '-apple-system-body';
  gauge.style.width = '1em';
  new ResizeObserver(() => {
    const scale = Number.parseFloat(getComputedStyle(gauge).fontSize) / USUAL_ON_IPHONE;
    document.documentElement.style.fontSize = `${USUAL * Math.min(scale, MOST)}px`;
  }).observe(gauge);
}

function addGauge() {
  const gauge = document.documentElement.appendChild(document.createElement('div'));
  Object.assign(gauge.style, { position: 'absolute', top: '0' });
  return gauge;
}
