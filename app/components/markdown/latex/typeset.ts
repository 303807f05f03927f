import katex from 'katex';
import 'katex/dist/katex.css';
import './formula.css';
import { MAX_FORMULA_WEIGHT, weightOf } from '@/utils/markdown/latex';

/** The size in em of the largest rule or space that a formula may contain. */
const MAX_SIZE = 20;
const MAX_EXPANSIONS = 1000;
/** How many elements may be nested. A fraction takes about eight. With two thousand, the browser's tab would crash. */
const MAX_DEPTH = 150;
/** How many elements may stand in a line, for each em of its height. Many lines fit on a screen, and each is drawn whole. */
const MAX_DENSITY = 1500;

/**
 * Commands that are refused because the typesetter's own limits don't make them safe. A long macro that is used a
 * thousand times produces millions of characters, and "alignat" creates any number of columns. "\begin" needs a literal
 * name, so that "alignat" can't be hidden.
 */
const REFUSED = [
  /\\(?:[gex]?def|(?:future)?let|(?:new|renew|provide)command)(?![a-zA-Z])/,
  /\\[a-zA-Z]*@/,
  /\\begin(?![a-zA-Z]|\s*\{[a-zA-Z*]+\})/,
  /\\begin\s*\{align(?:ed)?at\*?\}(?!\s*\{\d\d?\})/,
];

/**
 * Returns the formula's element, an error that says what is wrong, or nothing for one that would hold up the page and is
 * to show as typed. The element isn't created from HTML text, because the page's content security policy would ignore
 * its inline styles.
 */
export function typeset(math: string, { displayMode }: { displayMode: boolean }): HTMLElement | Error | undefined {
  const refused = REFUSED.map((pattern) => pattern.exec(math)?.[0]).find(Boolean);
  if (refused) return new Error(`${refused} isn’t allowed here`);
  if (weightOf(math) > MAX_FORMULA_WEIGHT) return undefined;
  const element = document.createElement('span');
  element.className = 'formula';
  try {
    const limits = { trust: false, maxExpand: MAX_EXPANSIONS, maxSize: MAX_SIZE };
    katex.render(math, element, { ...limits, displayMode, strict: 'ignore' });
    restoreWidths(element);
    if (depthOf(element) > MAX_DEPTH) return new Error('The formula is nested too deeply');
    return densityOf(element, displayMode) > MAX_DENSITY ? undefined : element;
  } catch (error) {
    if (error instanceof katex.ParseError) return new Error(error.rawMessage);
    throw error;
  }
}

/**
 * Sets the width of some drawings, such as the arrow of a vector. They have it in a `style` attribute, which the
 * content security policy ignores.
 */
function restoreWidths(formula: Element) {
  for (const drawing of formula.querySelectorAll<SVGElement>('svg[style][width]')) {
    drawing.style.width = drawing.getAttribute('width') ?? '';
  }
}

/** A formula in a text may be wrapped between its parts. On a line of its own they all stand side by side. */
function densityOf(formula: Element, displayMode: boolean): number {
  const densities = Array.from(formula.querySelectorAll('.katex-base'), (part) => {
    const height = Number.parseFloat(part.querySelector<HTMLElement>('.katex-strut')?.style.height ?? '');
    return part.querySelectorAll('*').length / Math.max(height || 0, 1);
  });
  return displayMode ? densities.reduce((sum, density) => sum + density, 0) : Math.max(...densities);
}

function depthOf(element: Element): number {
  let deepest = 0;
  for (let child = element.firstElementChild; child; child = child.nextElementSibling) {
    deepest = Math.max(deepest, depthOf(child));
  }
  return deepest + 1;
}

const FONTS = ['1em KaTeX_Main', 'italic 1em KaTeX_Math', '1em KaTeX_Size1', '1em KaTeX_Size2'];

/** Loads the fonts that most formulas use. Otherwise a formula would change its width when they arrive. */
export const loadFonts = () => Promise.allSettled(FONTS.map((font) => document.fonts.load(font)));
