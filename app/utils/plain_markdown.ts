/** What stands on lines of its own: lists, quotes, tables and code. */
const BLOCKS = [/^(```|~~~).*\n[\s\S]*?(?:^\1.*$|$(?![\s\S]))/gm, /^(?: {4}|\t| {0,3}(?:[-*+]\s|\d+[.)]\s|>|\|)).*$/gm];
const PICTURE = /!\[[^\]]*\]\([^)]*\)/g;
const LINK = /\[([^\]]*)\]\(\s*<?([^\s)>]+)>?[^)]*\)|<?(https?:\/\/[^\s<>]*[^\s<>.,:;!?)])>?/g;
/** Stands for a link while the marks round it are taken away. */
const HELD_LINK = '\uE000';

const MARKS: [RegExp, string][] = [
  [/^ {0,3}#{1,6}\s+/gm, ''],
  [/(\*\*|__|~~)(?=\S)([\s\S]*?\S)\1/g, '$2'],
  [/(?<![\w*])([*_])(?=\S)([^*_]*\S)\1(?![\w*])/g, '$2'],
  [/`([^`]+)`/g, '$1'],
];

/** A text's words without the markup, on one line. What can't stand on one is left out. It needs no parser. */
export function toSingleLine(markdown: string): string {
  const links: string[] = [];
  const held = [...BLOCKS, PICTURE]
    .reduce((text, block) => text.replace(block, ''), markdown)
    .replace(LINK, (_, label?: string, target?: string, address = '') => {
      links.push(label || target || address);
      return HELD_LINK;
    });
  return MARKS.reduce((text, [mark, kept]) => text.replace(mark, kept), held)
    .replaceAll(HELD_LINK, () => links.shift() ?? '')
    .replace(/\s+/g, ' ')
    .trim();
}
