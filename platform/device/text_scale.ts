const USUAL = 16; // points of the page's own text size

/** By how much texts are larger than usual: 2 for someone who has chosen "200 %". */
export function getTextScale(): number {
  const root = globalThis.document?.documentElement;
  return root ? Number.parseFloat(getComputedStyle(root).fontSize) / USUAL : 1;
}
