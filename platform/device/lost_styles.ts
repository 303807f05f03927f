import { isOnlineWithin, loadPatiently } from './load_patiently';

/**
 * Milliseconds between the tries after `loadPatiently` has given up. They are rare, since some filters let no font
 * pass, and at each try the texts flicker.
 */
const PAUSE_MS = 600_000;

let isRestoring = false;

/**
 * Asks again for the page's styles, and for the fonts that they name, until they have come. Browsers ask only once, and
 * without the fonts all icons are empty boxes.
 */
export function restoreStyles() {
  document.fonts.addEventListener('loadingerror', restore);
  if (links().some(isLost)) void restore();
}

async function restore() {
  if (isRestoring) return;
  isRestoring = true;
  let renewing = loadPatiently(renewStyles);
  while (!(await succeeds(renewing))) {
    const isBack = await isOnlineWithin(PAUSE_MS);
    renewing = isBack ? loadPatiently(renewStyles) : renewStyles();
  }
  isRestoring = false;
}

const succeeds = (work: Promise<unknown>) =>
  work.then(
    () => true,
    () => false,
  );

/**
 * Loads the style sheets again, and then the fonts that had failed: with a new sheet, the browser takes them for new
 * fonts.
 */
async function renewStyles() {
  const lost = [...document.fonts].filter(({ status }) => status === 'error').map(nameOf);
  await Promise.all(links().map(renew));
  const renewed = [...document.fonts].filter((font) => lost.includes(nameOf(font)));
  await Promise.all(renewed.map((font) => font.load())).catch(failAsLost);
}

/** The former sheet stays until the new one has come. */
async function renew(link: HTMLLinkElement) {
  const next = link.cloneNode() as HTMLLinkElement;
  await new Promise((resolve) => {
    next.onload = resolve;
    next.onerror = resolve;
    link.after(next);
  });
  if (isLost(next)) {
    next.remove();
    failAsLost();
  }
  link.remove();
}

const links = () => [...document.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"]')];

/** A browser makes an empty sheet of a refusal or a foreign page. */
const isLost = ({ sheet }: HTMLLinkElement) => !sheet?.cssRules.length;

const nameOf = ({ family, unicodeRange }: FontFace) => family + unicodeRange;

/** Fails with an error that `loadPatiently` takes for a lost connection, so that it tries again. */
function failAsLost(): never {
  throw new TypeError('Styles or fonts are missing');
}
