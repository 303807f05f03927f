import { type MarkdownNode, walk } from './node';

const LINE_BREAK = '\\\\';
/** How many lines of a block of formulas a message shows. */
export const PREVIEW_LINES = 2;
/** The most that one formula, and all formulas in a text, may weigh. */
export const MAX_FORMULA_WEIGHT = 3000;
/** A lighter formula counts as if it weighed this much. */
const LEAST_WEIGHT = 15;

/** A character becomes four elements at most, but these some twenty: new columns, accents, small digits, and "∯". */
const HEAVY = /[&\p{M}\p{No}\p{Lm}\u207a-\u209c\u1d62-\u1d6a\u222f\u2230]/gu;

export function weightOf(math: string): number {
  const plain = math.normalize('NFD').replaceAll("'", '^1'); // a prime is drawn as any other exponent
  return plain.length + 9 * count(plain, HEAVY);
}

/** Splits a block of formulas at its line breaks, except at those inside an environment or braces. Empty lines stay. */
export function splitLatexCodeInLines(source: string): string[] {
  const lines: string[][] = [];
  let environments = 0;
  let braces = 0;
  for (const piece of source.split(LINE_BREAK)) {
    if (environments === 0 && braces === 0) lines.push([piece]);
    else lines.at(-1)?.push(piece);
    environments += count(piece, /\\begin\{/g) - count(piece, /\\end\{/g);
    braces += count(piece, /(?<!\\)\{/g) - count(piece, /(?<!\\)\}/g);
  }
  return lines.map((pieces) => pieces.join(LINE_BREAK).trim());
}

const count = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0;

export const isFormula = ({ kind, fields }: MarkdownNode) =>
  kind === 'latex_inline' || (kind === 'code_block' && fields.language === 'latex');

/** Shows the source of all formulas beyond `MAX_FORMULA_WEIGHT`: typesetting more would freeze the page. */
export function limitFormulas(document: MarkdownNode) {
  let room = MAX_FORMULA_WEIGHT;
  return walk(document, (node) => {
    if (!isFormula(node)) return;
    const isInline = node.kind === 'latex_inline';
    const shown = isInline ? [node.literal] : splitLatexCodeInLines(node.literal).slice(0, PREVIEW_LINES);
    for (const math of shown) room -= Math.max(weightOf(math), LEAST_WEIGHT);
    if (room >= 0) return;
    if (isInline) node.kind = 'text';
    else node.fields = { language: 'tex' };
  });
}
