/** The styles of a drawing's elements (SVG), as far as its texts need them. */
export type Style = Record<string, string>;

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

const SHEETS = /<style[^>]*>(.*?)<\/style>/gs;
const RULES = /([^{}]+)\{([^{}]*)\}/g;
/** Comments, marks for XML, and rules for other media or for fonts. */
const NO_RULES = /\/\*.*?\*\/|<!\[CDATA\[|\]\]>|@[^{};]+(;|\{([^{}]*\{[^{}]*\})*[^{}]*\})/gs;
const INHERITED = /^(fill|stroke|color|font|text-a|dominant|letter|paint-order|visibility|white-space)/;
const FONT = /^(.*?)\s*([\d.]+(?:px|pt|em|%)?)(?:\/\S+)?\s+(.+)$/;
/** In pixels. */
const UNITS: Record<string, number> = { pt: 4 / 3, pc: 16, mm: 96 / 25.4, cm: 96 / 2.54, in: 96 };

export class StyleSheet {
  readonly #rules: Rule[];

  constructor(drawing: string) {
    const sheet = Array.from(drawing.matchAll(SHEETS), ([, rules]) => rules)
      .join('')
      .replace(NO_RULES, '')
      .replaceAll('&gt;', '>');
    this.#rules = Array.from(sheet.matchAll(RULES), ([, selectors = '', style = '']) =>
      selectors
        .split(',')
        .map((selector) => ({ steps: selector.trim().split(/[\s>]+/), style: declarationsIn(style) })),
    )
      .flat()
      .sort((a, b) => weightOf(a) - weightOf(b));
  }

  /** The style of an element with these attributes that stands in the open ones. */
  styleOf(element: Omit<Element, 'style'>, open: Element[]): Style {
    const parent = open.at(-1)?.style ?? { 'font-size': '16' };
    const inherited = Object.entries(parent).filter(([name]) => INHERITED.test(name));
    const style: Style = Object.assign(
      Object.fromEntries(inherited),
      element.attributes,
      ...this.#rules.filter(({ steps }) => isMeant(steps, element, open)).map(({ style }) => style),
      declarationsIn(element.attributes.style),
    );
    const size = Number(parent['font-size']);
    return { ...style, 'font-size': String(lengthOf(style['font-size'], size, size)) };
  }
}

/** Gives a length in the drawing's units. `whole` is what a percentage means. */
export function lengthOf(value = '', fontSize: number, whole: number) {
  const [, digits, unit = ''] = /^\s*([-+\d.e]*\d\.?)\s*([a-z%]*)/.exec(value) ?? [];
  const length = Number(digits ?? 0);
  if (unit === '%') return (length / 100) * whole;
  return length * (unit === 'em' ? fontSize : (UNITS[unit] ?? 1));
}

function declarationsIn(style = ''): Style {
  const entries = Array.from(style.matchAll(/([\w-]+)\s*:\s*([^;]+)/g), ([, name, value = '']) => [name, value.trim()]);
  const declarations = Object.fromEntries(entries);
  const [, look, size, family] = FONT.exec(declarations.font ?? '') ?? [];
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
