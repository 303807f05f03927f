import katex from 'katex';
import 'katex/dist/katex.css';
import './formula.css';
import { MAX_FORMULA_LENGTH } from '@/utils/markdown/latex';

/** In em: of the largest rule or space that a formula may ask for. */
const MAX_SIZE = 20;
const MAX_EXPANSIONS = 1000;
/** Of elements inside each other; a fraction takes about eight. Laying out two thousand ends the browser's tab. */
const MAX_DEPTH = 150;

/**
 * What the typesetter's own limits don't make safe. A thousand uses of one long macro are millions of signs, and it
 * makes as many columns for an "alignat" as that asks for. An environment must be named plainly, or it could be that.
 */
const REFUSED = [
  /\\(?:[gex]?def|(?:future)?let|(?:new|renew|provide)command)(?![a-zA-Z])/,
  /\\[a-zA-Z]*@/,
  /\\begin(?![a-zA-Z]|\s*\{[a-zA-Z*]+\})/,
  /\\begin\s*\{align(?:ed)?at\*?\}(?!\s*\{\d\d?\})/,
];

/**
 * The elements of one formula, or why it has none. They are never made from markup: the page's policy would drop its
 * styles.
 */
export function typeset(math: string, { displayMode }: { displayMode: boolean }): HTMLElement | Error {
  const refused = REFUSED.map((pattern) => pattern.exec(math)?.[0]).find(Boolean);
  if (refused) return new Error(`${refused} isn’t allowed here`);
  if (math.length > MAX_FORMULA_LENGTH) return new Error('The formula is too long');
  const element = document.createElement('span');
  element.className = 'formula';
  try {
    const limits = { trust: false, maxExpand: MAX_EXPANSIONS, maxSize: MAX_SIZE };
    katex.render(math, element, { ...limits, displayMode, strict: 'ignore' });
    restoreWidths(element);
    return depthOf(element) > MAX_DEPTH ? new Error('The formula is nested too deeply') : element;
  } catch (error) {
    if (error instanceof katex.ParseError) return new Error(error.rawMessage);
    throw error;
  }
}

/** A few drawings, as the arrow of a vector, get their width in a `style` attribute, which the page's policy ignores. */
function restoreWidths(formula: Element) {
  for (const drawing of formula.querySelectorAll<SVGElement>('svg[style][width]')) {
    drawing.style.width = drawing.getAttribute('width') ?? '';
  }
}

function depthOf(element: Element): number {
  let deepest = 0;
  for (let child = element.firstElementChild; child; child = child.nextElementSibling) {
    deepest = Math.max(deepest, depthOf(child));
  }
  return deepest + 1;
}

const FONTS = ['1em KaTeX_Main', 'italic 1em KaTeX_Math', '1em KaTeX_Size1', '1em KaTeX_Size2'];

/** Those of most formulas. Without them one is wider or narrower at first, and may break elsewhere. */
export const loadFonts = () => Promise.allSettled(FONTS.map((font) => document.fonts.load(font)));
