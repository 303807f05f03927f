/** A part of a label, with the styles and classes of all elements around it, the innermost last. */
export interface Part {
  text: string;
  look: string;
  classes: string;
}

/** Lets a text run from right to left. */
export const FROM_RIGHT = '\u202b';

/** About how wide letters are, as a multiple of their font's size. */
const WIDTHS: [letters: RegExp, width: number][] = [
  [/[\s.,:;!|'()[\]fijlrtI-]/, 0.28],
  [/[A-HJ-Zmw%@—]/, 0.72],
  [/[\p{Mn}\p{Cf}]/u, 0],
  [/[\u3000-\u9fff\uac00-\ud7af\uff00-\uff60]|\p{Emoji_Presentation}/u, 1],
];
const OTHER_WIDTH = 0.55;
/** A text that is a bit longer in this count may fit all the same. */
const TOLERANCE = 1.03;

/** Lines may also end before and after such a letter. */
const SYLLABLE = String.raw`[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Hang}]`;
const BREAK = new RegExp(
  String.raw`(?<=[ \u200b]|${SYLLABLE})(?=[\p{L}\p{N}\p{Ps}])|(?<=[^\s\p{Ps}])(?=${SYLLABLE})`,
  'u',
);

/**
 * Writes a label as texts. Only `Resvg` knows how large the letters are, so this counts in them where each line stands.
 * `box` tells the label's place and size as a style would, and `isOnLine` that it names a line of a diagram, which it is to
 * cover.
 */
export function textsOf(label: Part[], box: string, isOnLine: boolean) {
  const parts = label.filter(({ text }) => text.trim());
  /** The innermost value of a style, if any. */
  const find = (name: string) => {
    const values = new RegExp(String.raw`(?<=(?:^|;)\s*${name}:)(?!\s*inherit)[^;%]*(?=;|$)`, 'g');
    return `${box};${parts[0]?.look}`.match(values)?.at(-1)?.trim() ?? '';
  };
  const read = (name: string) => Number.parseFloat(find(name)) || 0;
  const [width, size, height] = [read('width'), read('font-size') || 16, read('line-height') || 1.2];
  // Diagram tools put a label into a box that is as large as the drawing, and tell its place by margins.
  const isFlat = read('height') === 1;
  const [x, y] = isFlat ? [read('margin-left'), read('padding-top')] : [read('x'), read('y') + read('height') / 2];
  const isFromRight = find('direction') === 'rtl';
  const [anchor, before] = shareOf(find('text-align') || (isFromRight ? 'right' : 'left'));
  const [, above] = shareOf(find('align-items') || 'center');
  const widest = find('white-space').includes('nowrap') ? Number.POSITIVE_INFINITY : (TOLERANCE * width) / size;
  const lines = parts.map(({ text }) => wrap(text, widest));
  const count = lines.flat().length;
  let row = 0.5 - above * count;
  const texts = parts.map(({ look, classes }, at) => {
    const color = /(^|[;\s])color:/.test(look) ? 'style="fill:currentColor"' : 'fill="currentColor"';
    const rows = lines[at]?.map((line) => {
      const place = `x="${x + before * width}" y="${y}" dy="${row++ * height + 0.35}em"`;
      return `<text ${place} text-anchor="${anchor}" ${color}>${isFromRight ? FROM_RIGHT : ''}${escaped(line)}</text>`;
    });
    return `<g class="${escaped(classes)}" style="${escaped(look)}">${rows?.join('')}</g>`;
  });
  const [wide, high] = [size * Math.max(0, ...lines.flat().map(widthOf)), size * height * count];
  const place = `x="${x + before * (width - wide)}" y="${y - above * high}" width="${wide}" height="${high}"`;
  const ground = find('background-color') || (isOnLine && 'none'); // a style sheet tells it
  if (ground && wide) texts.unshift(`<rect ${place} fill="${escaped(ground)}" style="opacity:1"/>`);
  return texts.length ? `<g>${texts.join('')}</g>` : ''; // a `switch` shows a single element
}

const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** The `text-anchor` for such a text, and how much of the free room comes before it. */
function shareOf(align: string) {
  if (align.includes('center')) return ['middle', 0.5] as const;
  return /end|right/.test(align) ? (['end', 1] as const) : (['start', 0] as const);
}

function widthOf(text: string) {
  let width = 0;
  for (const letter of text) width += WIDTHS.find(([letters]) => letters.test(letter))?.[1] ?? OTHER_WIDTH;
  return width;
}

function wrap(text: string, widest: number) {
  const lines = [''];
  let width = 0;
  for (const word of text
    .trim()
    .replace(/\p{sc=Thai}+/gu, withBreaks)
    .split(BREAK)) {
    if (width + widthOf(word.trimEnd()) > widest) {
      lines.push('');
      width = 0;
    }
    lines[lines.length - 1] += word;
    width += widthOf(word);
  }
  return lines.map((line) => line.trim()).filter(Boolean);
}

/** Thai has no blanks between its words. */
function withBreaks(text: string) {
  const words = new Intl.Segmenter('th', { granularity: 'word' }).segment(text);
  return Array.from(words, ({ segment }) => segment).join('\u200b');
}
