/** The styles of a drawing's elements (SVG), as far as its texts need them. */
export type Style = Record<string, string>;

/** How long a text or a value of a style may be. A worker can't be ended while the browser is busy with it. */
export const MOST_LETTERS = 300;

/** Of rules in a drawing, and of styles in an element. Each part of a text keeps them, and millions take gigabytes. */
const [MOST_RULES, MOST_STYLES] = [10_000, 500];

/** In pixels. Browsers refuse endless ones. */
const LARGEST_FONT = 100_000;

export interface Element {
  name: string;
  attributes: Record<string, string>;
  style: Style;
}

interface Rule {
  /** The last one means the element itself, those before it what it stands in: `['.node', 'text']`. */
  steps: string[];
  style: Style;
}

/** Drawings that were made from a PDF tell the place of each letter. */
const PLACES = /^d?[xy]$/;
const INHERITED =
  /^(fill|stroke|color|font|text-[ad]|direction|dominant|letter|line-height|paint-order|visibility|w(hite-space|riting))/;
const FONT = /^(.*?)\s*([\d.]+(?:px|pt|r?em|%))(?:\/\S+)?\s+(.+)$/;
/** In pixels. */
const UNITS: Record<string, number> = { pt: 4 / 3, pc: 16, mm: 96 / 25.4, cm: 96 / 2.54, in: 96, rem: 16 };
const SIZES: Record<string, string> = {
  'x-small': '10px',
  small: '13px',
  medium: '16px',
  large: '18px',
  'x-large': '24px',
  smaller: '.83em',
  larger: '1.2em',
};
const [BOLD, ITALIC] = [{ 'font-weight': 'bold' }, { 'font-style': 'italic' }];
/** What elements of HTML look like by themselves. */
const LOOKS: Record<string, Style> = { b: BOLD, strong: BOLD, h1: BOLD, h2: BOLD, h3: BOLD, i: ITALIC, em: ITALIC };

export class StyleSheet {
  readonly #rules: Rule[];

  constructor(written: string) {
    const [first = '', ...others] = written.split('/*');
    const sheet = first + others.map((part) => part.split('*/').slice(1).join('*/')).join('');
    this.#rules = rulesIn(sheet).sort((a, b) => weightOf(a) - weightOf(b));
  }

  /** The style of an element with these attributes that stands in the open ones. */
  styleOf(element: Omit<Element, 'style'>, open: Element[]): Style {
    const parent = open.at(-1)?.style ?? { 'font-size': '16' };
    const inherited = Object.entries(parent).filter(([name]) => INHERITED.test(name));
    const own: Style = Object.assign(
      { ...LOOKS[element.name] },
      element.attributes,
      ...this.#rules.filter(({ steps }) => isMeant(steps, element, open)).map(({ style }) => style),
      declarationsIn(element.attributes.style),
    );
    const written = Object.entries(own).filter(
      ([name, value]) => value !== 'inherit' && (isPlain(value) || PLACES.test(name)),
    );
    if (inherited.length + written.length > MOST_STYLES) throw new Error('Too many styles');
    const style: Style = Object.fromEntries([...inherited, ...written]);
    const { 'font-size': inheritedSize } = parent;
    const size = SIZES[style['font-size'] ?? ''] ?? style['font-size'] ?? '';
    const pixels = lengthOf(/\d/.test(size) ? size : '1em', Number(inheritedSize), Number(inheritedSize));
    return { ...style, 'font-size': String(Math.min(pixels, LARGEST_FONT)) };
  }
}

/** Within each bracket, the browser may need twice as long as before it, and thousands crash it. */
export const hasFewBrackets = (value: string) => value.split('(').length <= 16;

export const isPlain = (value: string) => value.length <= MOST_LETTERS && hasFewBrackets(value);

/** Gives a length in the drawing's units. `whole` is what a percentage means. */
export function lengthOf(value = '', fontSize: number, whole: number) {
  const [, digits, unit = ''] = /^\s*([-+\d.e]*\d\.?)\s*([a-z%]*)/.exec(value) ?? [];
  const length = Number(digits ?? 0);
  if (unit === '%') return (length / 100) * whole;
  if (unit === 'em') return length * fontSize;
  return length * (unit === 'ex' ? fontSize / 2 : (UNITS[unit] ?? 1));
}

/** Leaves out rules for other media and for fonts. */
function rulesIn(sheet: string): Rule[] {
  const rules: Rule[] = [];
  let isElsewhere = false;
  for (const part of sheet.split('}')) {
    const [before = '', style, inner] = part.split('{');
    const selectors = before.split(';').at(-1)?.trim() ?? '';
    if (isElsewhere) isElsewhere = style !== undefined;
    else if (inner !== undefined) isElsewhere = true;
    else if (style && !selectors.startsWith('@')) {
      const declarations = declarationsIn(style);
      if (rules.length > MOST_RULES) throw new Error('Too many rules');
      for (const selector of selectors.split(',', MOST_RULES).filter(isPlain))
        rules.push({ steps: selector.trim().split(/[\s>]+/), style: declarations });
    }
  }
  return rules;
}

function declarationsIn(style = ''): Style {
  const declarations: Style = {};
  for (const declaration of style.split(';')) {
    const [name = '', ...value] = declaration.split(':');
    if (value.length)
      declarations[name.trim()] = value
        .join(':')
        .replace(/!\s*important/, '')
        .trim();
  }
  const font = declarations.font ?? '';
  const [, look = '', size, family = ''] = (font.length <= MOST_LETTERS && FONT.exec(font)) || [];
  return size ? { ...declarations, 'font-weight': look, 'font-size': size, 'font-family': family } : declarations;
}

/** Names count more than classes, and these more than kinds of elements. */
const weightOf = ({ steps }: Rule) =>
  steps.join().replace(/[^#]/g, '').length * 100 + steps.join().replace(/[^.]/g, '').length * 10 + steps.length;

function isMeant(steps: string[], element: Omit<Element, 'style'>, open: Element[]) {
  let left = steps.length - 1;
  if (!fits(steps[left], element)) return false;
  for (let at = open.length - 1; at >= 0 && left > 0; at--) if (fits(steps[left - 1], open[at])) left--;
  return left === 0;
}

function fits(step = '', element?: Omit<Element, 'style'>) {
  const { name, attributes = {} } = element ?? {};
  const parts = step.match(/[.#]?[\w-]+|[*:[]/g) ?? [':'];
  return parts.every((part) => {
    if (part.startsWith('.')) return attributes.class?.split(/\s+/).includes(part.slice(1));
    return part === '*' || part === name || part === `#${attributes.id}`;
  });
}
