import { Parser } from 'htmlparser2';

/** A part of a label, and the styles and classes of all elements around it, the innermost last. */
interface Line {
  text: string;
  look: string;
  classes: string;
}

const BREAKS = /^(div|p|li|tr|h[\dr]|br)$/;
/** What would be missing, were it written as a text. */
const MORE_THAN_TEXT = /^(svg|img|math|canvas|video|iframe|input|textarea|select|button|table)$/;
const LOOKS = { 'font-weight:bold': /^(b|strong|h\d)$/, 'font-style:italic': /^(i|em)$/ };
const [NARROW, WIDE] = [/[\s.,:;!|'()[\]fijlrtI-]/g, /[A-HJ-Zmw%@—]/g];

/** Millions of parts would take gigabytes, and so would endless styles. */
const [MOST_PARTS, LONGEST_LOOK] = [20_000, 2000];

/** Some tools write `<ns0:svg>`. Other prefixes mean what only the tool itself understands. */
const withoutPrefix = (name: string) => name.replace(/^(ns\d+|svg|x?html):/, '');

/**
 * Writes the labels of a diagram (SVG) that are in HTML as texts, since `Resvg` knows no HTML. Tells too which letters
 * all texts have.
 */
export function plainTexts(drawing: string) {
  const letters = new Set<string>();
  const written: string[] = [];
  const open: (Line & { name: string })[] = [];
  let label: { lines: Line[]; start: number; box: string } | undefined;
  let end = 0;
  let parts = 0;
  const parser: Parser = new Parser(
    {
      onopentag(fullName, { style, class: own = '', color, ...attributes }) {
        if (label) parts++;
        if (parts + open.length > MOST_PARTS) throw new Error('Too many parts');
        const name = withoutPrefix(fullName);
        const around = label && open.at(-1);
        const looks = Object.entries(LOOKS).map(([look, names]) => names.test(name) && look);
        const look = [around?.look, ...looks, color && `color:${color}`, style].filter(Boolean).join(';');
        const classes = `${around?.classes ?? ''} ${own}`;
        if (label && look.length + classes.length > LONGEST_LOOK) throw new Error('Too many styles');
        if (label && MORE_THAN_TEXT.test(name)) throw new Error(`${name} would be missing`);
        open.push({ name, text: '', look: look.replace(/;[\s;]+/g, ';'), classes });
        if (BREAKS.test(name)) label?.lines.push({ text: '', look, classes });
        const sides = ['x', 'y', 'width', 'height'].map((side) => `${side}:${attributes[side]}`);
        if (name === 'foreignObject') label = { lines: [], start: parser.startIndex, box: sides.join(';') };
      },
      ontext(text) {
        if (!label && !open.some(({ name }) => name === 'text')) return;
        for (const letter of text) letters.add(letter);
        if (!label) return;
        const before = label.lines.pop()?.text ?? '';
        label.lines.push({ ...(open.at(-1) as Line), text: before + text.replace(/\s+/g, ' ') });
      },
      onclosetag() {
        const { name = '', look = '', classes = '' } = open.pop() ?? {};
        if (BREAKS.test(name)) label?.lines.push({ text: '', look, classes });
        if (name !== 'foreignObject' || !label) return;
        // In a `switch`, a picture of the label may follow, or a text that is often cut short.
        const next = drawing.slice(parser.endIndex + 1, parser.endIndex + 100);
        const hasPicture = open.at(-1)?.name === 'switch' && /^\s*<(?!text|\/)/.test(next);
        const isOnLine = open.some((element) => element.classes.includes('edgeLabel'));
        written.push(drawing.slice(end, label.start), hasPicture ? '' : textsOf(label.lines, label.box, isOnLine));
        end = parser.endIndex + 1;
        label = undefined;
      },
    },
    { xmlMode: true },
  );
  parser.end(drawing);
  return { drawing: written.join('') + drawing.slice(end), letters: [...letters] };
}

/** Only `Resvg` knows how large the letters are, so it counts in them where each line stands. */
function textsOf(label: Line[], box: string, isOnLine: boolean) {
  const parts = label.filter(({ text }) => text.trim());
  const find = (name: string) => {
    const values = new RegExp(String.raw`(?<=(?:^|[;\s])${name}:)(?!\s*inherit)[^;%]*(?=;|$)`, 'g');
    return `${box};${parts[0]?.look}`.match(values)?.at(-1) ?? '';
  };
  const read = (name: string) => Number.parseFloat(find(name)) || 0;
  const [width, size, height] = [read('width'), read('font-size') || 16, read('line-height') || 1.2];
  // Diagram tools put a label into a box that is as large as the drawing, and tell its place by margins.
  const isFlat = read('height') === 1;
  const [x, y] = isFlat ? [read('margin-left'), read('padding-top')] : [read('x'), read('y') + read('height') / 2];
  const [anchor, before] = shareOf(find('text-align'));
  const [, above] = shareOf(find('align-items') || 'center');
  const widest = find('white-space').includes('nowrap') ? Number.POSITIVE_INFINITY : width / size;
  const lines = parts.flatMap((part) => wrap(part.text, widest).map((text) => ({ ...part, text })));
  const texts = lines.map(({ text, look, classes }, at) => {
    const place = `x="${x + before * width}" y="${y}" dy="${(at + 0.5 - above * lines.length) * height + 0.35}em"`;
    const style = escaped(/(^|[;\s])color:/.test(look) ? `${look};fill:currentColor` : look);
    const element = `<text ${place} text-anchor="${anchor}" fill="currentColor" style="${style}">${escaped(text)}</text>`;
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
  const [narrow = 0, wide = 0] = [NARROW, WIDE].map((kind) => text.match(kind)?.length);
  return 0.55 * text.length - 0.27 * narrow + 0.17 * wide;
}

function wrap(text: string, width: number) {
  const lines = [''];
  for (const word of text.trim().split(' ')) {
    const longer = `${lines.at(-1)} ${word}`.trim();
    if (widthOf(longer) <= width) lines[lines.length - 1] = longer;
    else lines.push(word);
  }
  return lines.filter(Boolean);
}
