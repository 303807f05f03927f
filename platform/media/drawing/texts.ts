import { Parser } from 'htmlparser2';
import { FROM_RIGHT, type Part, textsOf } from './labels';
import { plainLetters } from './plain_letters';

interface Element extends Part {
  name: string;
  anchor?: string;
  direction?: string;
}

const BREAKS = /^(div|p|li|tr|h[\dr]|br)$/;
/** What would be missing, were it written as a text. */
const MORE_THAN_TEXT = /^(svg|img|math|canvas|video|iframe|input|textarea|select|button|table)$/;
const LOOKS = { 'font-weight:bold': /^(b|strong|h\d)$/, 'font-style:italic': /^(i|em)$/ };

const ANCHOR = /text-anchor\s*[:=]\s*["']?(\w+)["']?/g;
const OPPOSITE: Record<string, string> = { start: 'end', middle: 'middle', end: 'start' };

/** A letter counts as 10, an element of a label as 100 and all characters of the styles around it. */
const MOST_WEIGHT = 3_000_000;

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
  let label: { parts: Part[]; start: number; box: string } | undefined;
  let weight = 0;
  let end = 0;
  const count = (more: number) => {
    weight += more;
    if (weight > MOST_WEIGHT) throw new Error('It would take gigabytes');
  };
  const replace = (from: number, to: number, text: string) => {
    written.push(drawing.slice(end, from), text);
    end = to;
  };
  const parser: Parser = new Parser(
    {
      onopentag(fullName, { style = '', class: own = '', color, ...attributes }) {
        const name = withoutPrefix(fullName);
        const parent = open.at(-1);
        const direction =
          /direction:\s*(\w+)/.exec(style)?.[1] ?? attributes.direction ?? attributes.dir ?? parent?.direction;
        const anchor = /text-anchor:\s*(\w+)/.exec(style)?.[1] ?? attributes['text-anchor'] ?? parent?.anchor;
        const element = { name, text: '', look: style, classes: own, direction, anchor };
        open.push(element);
        if (name === 'text' || label) texts.push('');
        if (label) {
          if (MORE_THAN_TEXT.test(name)) throw new Error(`${name} would be missing`);
          const looks = Object.entries(LOOKS).map(([look, names]) => names.test(name) && look);
          element.look = [parent?.look, ...looks, color && `color:${color}`, style].filter(Boolean).join(';');
          element.classes = `${parent?.classes} ${own}`;
          count(element.look.length + element.classes.length + 100);
          if (BREAKS.test(name)) label.parts.push({ ...element });
        } else if (name === 'foreignObject') {
          const sides = ['x', 'y', 'width', 'height'].map((side) => `${side}:${attributes[side]}`);
          label = { parts: [], start: parser.startIndex, box: [...sides, `direction:${direction}`].join(';') };
        } else if (direction === 'rtl' && /^t(ext|span)$/.test(name)) {
          const tag = drawing.slice(parser.startIndex, parser.endIndex + 1).replace(ANCHOR, '');
          const opposite = `text-anchor="${OPPOSITE[anchor ?? 'start']}"`;
          replace(parser.startIndex, parser.endIndex + 1, tag.replace(/(?=\/?>$)/, ` ${opposite}`));
        }
      },
      ontext(text) {
        if (!label && !open.some(({ name }) => name === 'text')) return;
        count(10 * text.length);
        texts.push(`${texts.pop()}${text}`);
        const element = open.at(-1) as Element;
        if (label) {
          const before = label.parts.pop()?.text ?? '';
          label.parts.push({ ...element, text: before + text.replace(/[ \t\r\n]+/g, ' ') });
        } else if (element.direction === 'rtl' && text.trim()) {
          const start = parser.startIndex + text.search(/\S/);
          replace(start, start, FROM_RIGHT);
        }
      },
      onclosetag() {
        const element = open.pop();
        if (!label || !element) return;
        if (BREAKS.test(element.name)) label.parts.push({ ...element });
        if (element.name !== 'foreignObject') return;
        // In a `switch`, a picture of the label may follow, or a text that is often cut short.
        const next = drawing.slice(parser.endIndex + 1, parser.endIndex + 100);
        const hasPicture = open.at(-1)?.name === 'switch' && /^\s*<(?!text|\/)/.test(next);
        const isOnLine = open.some(({ classes }) => classes.includes('edgeLabel'));
        replace(label.start, parser.endIndex + 1, hasPicture ? '' : textsOf(label.parts, label.box, isOnLine));
        label = undefined;
      },
    },
    { xmlMode: true },
  );
  parser.end(drawing);
  return { drawing: written.join('') + drawing.slice(end), texts };
}
