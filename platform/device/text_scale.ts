const USUAL = 16; // points of a text in the browser's default size
const USUAL_ON_IPHONE = 17; // points of a text in "-apple-system-body"
const MOST = 2; // an iPhone offers up to three times the usual size, for which a screen has no room

/** By how much texts are larger than usual: 2 for someone who has chosen "200 %". */
export function getTextScale(): number {
  const root = globalThis.document?.documentElement;
  return root ? Number.parseFloat(getComputedStyle(root).fontSize) / USUAL : 1;
}

/** Browsers have no event for a changed text size, so this watches the width of an element that is 1rem wide. */
export function addTextScaleListener(listener: () => void) {
  const gauge = addGauge();
  gauge.style.width = '1rem';
  new ResizeObserver(listener).observe(gauge);
  return { remove: () => gauge.remove() };
}

/**
 * On an iPhone only texts in the font "-apple-system-body" follow the text size that the person has chosen. So the size
 * of such a text is measured, and set for the whole page.
 */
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
