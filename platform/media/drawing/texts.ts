import { Parser } from 'htmlparser2';
import { plainLetters } from './plain_letters';

/** A part of a label, and the styles and classes of all elements around it, the innermost last. */
interface Line {
  text: string;
  look: string;
  classes: string;
}

interface Element extends Line {
  name: string;
  anchor: string;
  direction: string;
}

const BREAKS = /^(div|p|li|tr|h[\dr]|br)$/;
/** What would be missing, were it written as a text. */
const MORE_THAN_TEXT = /^(svg|img|math|canvas|video|iframe|input|textarea|select|button|table)$/;
const LOOKS = { 'font-weight:bold': /^(b|strong|h\d)$/, 'font-style:italic': /^(i|em)$/ };

/** Lets a text run from right to left. */
const FROM_RIGHT = '\u202b';
const ANCHOR = /text-anchor\s*[:=]\s*["']?\w+["']?/g;
const OPPOSITE: Record<string, string> = { start: 'end', end: 'start' };

const [NARROW, WIDE] = [/[\s.,:;!|'()[\]fijlrtI-]/g, /[A-HJ-Zmw%@—]/g];
const SQUARE = /[\u3000-\u9fff\uac00-\ud7af\uff00-\uff60]/g;
const WITHOUT_WIDTH = /[\p{Mn}\p{Cf}]/gu;
/** Chinese, Japanese and Korean letters may stand at the end or the beginning of a line. */
const SYLLABLE = String.raw`[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Hang}]`;
const BREAK = new RegExp(String.raw`(?<=[\s\u200b]|${SYLLABLE})(?=[\p{L}\p{N}\p{Ps}])|(?<=[^\s\p{Ps}])(?=${SYLLABLE})`, 'u');

/** Millions of parts would take gigabytes, and so would endless styles. */
const [MOST_PARTS, LONGEST_LOOK] = [20_000, 2000];

/** Some tools write `<ns0:svg>`. Other prefixes mean what only the tool itself understands. */
const withoutPrefix = (name: string) => name.replace(/^(ns\d+|svg|x?html):/, '');

/**
 * Writes the texts of a drawing (SVG) as `Resvg` understands them, which knows no HTML, such as diagrams have in their
 * labels, and begins each text at the left. Gives the texts also by themselves.
 */
export function plainTexts(source: string) {
  const drawing = plainLetters(source);
  const texts: string[] = [];
  const written: string[] = [];
  const open: Element[] = [];
  let label: { lines: Line[]; start: number; box: string } | undefined;
  let end = 0;
  let parts = 0;
  const replace = (from: number, to: number, text: string) => {
    written.push(drawing.slice(end, from), text);
    end = to;
  };
  const parser: Parser = new Parser(
    {
      onopentag(fullName, { style = '', class: own = '', color, ...attributes }) {
        if (label) parts++;
        if (parts + open.length > MOST_PARTS) throw new Error('Too many parts');
        const name = withoutPrefix(fullName);
        const parent = open.at(-1);
        const read = (key: string) => new RegExp(`${key}:\\s*(\\w+)`).exec(style)?.[1] ?? attributes[key];
        const direction = read('direction') ?? attributes.dir ?? parent?.direction ?? '';
        const anchor = read('text-anchor') ?? parent?.anchor ?? 'start';
        const looks = Object.entries(LOOKS).map(([look, names]) => names.test(name) && look);
        const look = [label && parent?.look, ...looks, color && `color:${color}`, style].filter(Boolean).join(';');
        const classes = `${(label && parent?.classes) ?? ''} ${own}`;
        if (label && look.length + classes.length > LONGEST_LOOK) throw new Error('Too many styles');
        if (label && MORE_THAN_TEXT.test(name)) throw new Error(`${name} would be missing`);
        open.push({ name, text: '', look: look.replace(/;[\s;]+/g, ';'), classes, direction, anchor });
        if (BREAKS.test(name)) label?.lines.push({ text: '', look, classes });
        if (name === 'text' || label) texts.push('');
        const sides = ['x', 'y', 'width', 'height'].map((side) => `${side}:${attributes[side]}`);
        if (name === 'foreignObject') label = { lines: [], start: parser.startIndex, box: sides.join(';') };
        if (label || direction !== 'rtl' || !/^t(ext|span)$/.test(name)) return;
        const tag = drawing.slice(parser.startIndex, parser.endIndex + 1).replace(ANCHOR, '');
        const opposite = `text-anchor="${OPPOSITE[anchor] ?? anchor}"`;
        replace(parser.startIndex, parser.endIndex + 1, tag.replace(/(?=\/?>$)/, ` ${opposite}`));
      },
      ontext(text) {
        if (!label && !open.some(({ name }) => name === 'text')) return;
        texts.push(`${texts.pop()}${text}`);
        const { direction, ...line } = open.at(-1) as Element;
        if (label) {
          const before = label.lines.pop()?.text ?? '';
          label.lines.push({ ...line, text: before + text.replace(/\s+/g, ' ') });
        } else if (direction === 'rtl' && text.trim()) {
          const start = parser.startIndex + text.search(/\S/);
          replace(start, start, FROM_RIGHT);
        }
      },
      onclosetag() {
        const { name = '', look = '', classes = '', direction = '' } = open.pop() ?? {};
        if (BREAKS.test(name)) label?.lines.push({ text: '', look, classes });
        if (name !== 'foreignObject' || !label) return;
        // In a `switch`, a picture of the label may follow, or a text that is often cut short.
        const next = drawing.slice(parser.endIndex + 1, parser.endIndex + 100);
        const hasPicture = open.at(-1)?.name === 'switch' && /^\s*<(?!text|\/)/.test(next);
        const isOnLine = open.some((element) => element.classes.includes('edgeLabel'));
        const box = `${label.box};direction:${direction}`;
        replace(label.start, parser.endIndex + 1, hasPicture ? '' : textsOf(label.lines, box, isOnLine));
        label = undefined;
      },
    },
    { xmlMode: true },
  );
  parser.end(drawing);
  return { drawing: written.join('') + drawing.slice(end), texts };
}

/** Only `Resvg` knows how large the letters are, so it counts in them where each line stands. */
function textsOf(label: Line[], box: string, isOnLine: boolean) {
  const parts = label.filter(({ text }) => text.trim());
  const find = (name: string) => {
    const values = new RegExp(String.raw`(?<=(?:^|[;\s])${name}:)(?!\s*inherit)[^;%]*(?=;|$)`, 'g');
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
  const widest = find('white-space').includes('nowrap') ? Number.POSITIVE_INFINITY : (1.03 * width) / size;
  const lines = parts.flatMap((part) => wrap(part.text, widest).map((text) => ({ ...part, text })));
  const texts = lines.map(({ text, look, classes }, at) => {
    const place = `x="${x + before * width}" y="${y}" dy="${(at + 0.5 - above * lines.length) * height + 0.35}em"`;
    const style = escaped(/(^|[;\s])color:/.test(look) ? `${look};fill:currentColor` : look);
    const content = (isFromRight ? FROM_RIGHT : '') + escaped(text);
    const element = `<text ${place} text-anchor="${anchor}" fill="currentColor" style="${style}">${content}</text>`;
    return `<g class="${escaped(classes)}">${element}</g>`;
  });
  const [wide, high] = [size * Math.max(0, ...lines.map(({ text }) => widthOf(text))), size * height * lines.length];
  const place = `x="${x + before * (width - wide)}" y="${y - above * high}" width="${wide}" height="${high}"`;
  const ground = find('background-color') || (isOnLine && 'none'); // a style sheet tells it
  if (ground && wide) texts.unshift(`<rect ${place} fill="${escaped(ground)}" style="opacity:1"/>`);
  return texts.length ? `<g>${texts.join('')}</g>` : ''; // a `switch` shows a single element
}

const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

function shareOf(align: string) {
  if (align.includes('center')) return ['middle', 0.5] as const;
  return /end|right/.test(align) ? (['end', 1] as const) : (['start', 0] as const);
}

/** About how wide a text is, as a multiple of its font's size. */
function widthOf(text: string) {
  const [narrow = 0, wide = 0, square = 0, unseen = 0] = [NARROW, WIDE, SQUARE, WITHOUT_WIDTH].map(
    (kind) => text.match(kind)?.length,
  );
  return 0.55 * (text.length - unseen) - 0.27 * narrow + 0.17 * wide + 0.45 * square;
}

function wrap(text: string, width: number) {
  const lines = [''];
  for (const word of text.trim().replace(/\p{sc=Thai}+/gu, withBreaks).split(BREAK)) {
    const longer = lines.at(-1) + word;
    if (widthOf(longer.trim()) <= width) lines[lines.length - 1] = longer;
    else lines.push(word);
  }
  return lines.map((line) => line.trim()).filter(Boolean);
}

/** Thai has no blanks between its words. */
function withBreaks(text: string) {
  const words = new Intl.Segmenter('th', { granularity: 'word' }).segment(text);
  return Array.from(words, ({ segment }) => segment).join('\u200b');
}
