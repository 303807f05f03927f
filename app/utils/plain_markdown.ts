export interface TextPiece {
  text: string;
  /** Where it leads. */
  url?: string;
}

/** What stands on lines of its own: lists, quotes, tables and code. */
const BLOCKS = [/^(```|~~~).*\n[\s\S]*?(?:^\1.*$|$(?![\s\S]))/gm, /^(?: {4}|\t| {0,3}(?:[-*+]\s|\d+[.)]\s|>|\|)).*$/gm];
const PICTURE = /!\[[^\]]*\]\([^)]*\)/g;
const LINK = /\[([^\]]*)\]\(\s*<?([^\s)>]+)>?[^)]*\)|<?(https?:\/\/[^\s<>]*[^\s<>.,:;!?)])>?/g;
/** Stands for a link while the marks round it are taken away. */
const HELD_LINK = '\uE000';

const MARKS: [RegExp, string][] = [
  [/^ {0,3}#{1,6}\s+/gm, ''],
  [/^(?:```|~~~).*\n?/gm, ''],
  [/(\*\*|__|~~)(?=\S)([\s\S]*?\S)\1/g, '$2'],
  [/(?<![\w*])([*_])(?=\S)([^*_]*\S)\1(?![\w*])/g, '$2'],
  [/`([^`]+)`/g, '$1'],
];

/** A text's words without the markup, on one line. What can't stand on one is left out. */
export function toSingleLine(markdown: string): string {
  const lines = BLOCKS.reduce((text, block) => text.replace(block, ''), markdown);
  const words = toPieces(lines).map(({ text }) => text);
  return words.join('').replace(/\s+/g, ' ').trim();
}

/** All its words and links, in their lines. Pictures are left out. */
export function toPieces(markdown: string): TextPiece[] {
  const links: TextPiece[] = [];
  const held = markdown.replace(PICTURE, '').replace(LINK, (_, label?: string, target?: string, address = '') => {
    links.push({ text: label || target || address, url: target ?? address });
    return HELD_LINK;
  });
  const texts = MARKS.reduce((text, [mark, kept]) => text.replace(mark, kept), held).split(HELD_LINK);
  return texts.flatMap((text, index) => [{ text }, links[index] ?? []].flat()).filter(({ text }) => text);
}
