const LINE_BREAK = '\\\\';

/** Cuts formulas at their line breaks, but not inside an environment or a group of braces. Empty lines stay. */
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
