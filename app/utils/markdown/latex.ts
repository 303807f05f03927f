import { type MarkdownNode, walk } from './node';

const LINE_BREAK = '\\\\';
/** How many lines of a block of formulas a message shows. */
export const PREVIEW_LINES = 2;
/** In characters: of one formula, and of all formulas in a text. Each character may become ten elements. */
export const MAX_FORMULA_LENGTH = 3000;
/** A shorter formula counts as if it were this long. */
const LEAST_LENGTH = 15;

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

/** Shows the source of all formulas beyond `MAX_FORMULA_LENGTH`: typesetting more would freeze the page. */
export function limitFormulas(document: MarkdownNode) {
  let room = MAX_FORMULA_LENGTH;
  return walk(document, (node) => {
    if (!isFormula(node)) return;
    const isInline = node.kind === 'latex_inline';
    const shown = isInline ? [node.literal] : splitLatexCodeInLines(node.literal).slice(0, PREVIEW_LINES);
    for (const math of shown) room -= Math.max(math.length, LEAST_LENGTH);
    if (room >= 0) return;
    if (isInline) node.kind = 'text';
    else node.fields = { language: 'tex' };
  });
}
