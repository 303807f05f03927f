/**
 * A drawing (SVG) can use its own parts again and again: 1500 characters may hold ten million shapes, and block the page
 * for as long as it shows them. So drawings of others are weighed first, as if each use of a part were written out.
 */
import { pointsOf } from './picture_size';

/** The weight that any drawing may have, in characters. */
const FREE_WEIGHT = 250_000;
/** What each byte of its file adds to that: plots use one symbol for thousands of points. */
const WEIGHT_PER_BYTE = 10;
/** Reading more would itself block the page. */
const MOST_ELEMENTS = 100_000;
/** What an element weighs besides its texts. A step of a filter works on every point of the drawing. */
const ELEMENT = 50;
const FILTER_STEP = 1000;
/** How many points of an embedded photo weigh as much as a character. */
const POINTS_PER_CHARACTER = 100;
/** Marks on one letter. With thousands, a browser needs minutes for the line. */
const TOWER = /[\p{M}\p{Emoji_Modifier}\u200d]{30}/u;

/** Properties that count for all within an element. */
const INHERITED = /^(fill|stroke|marker|--)/;
/** What stands in a value that has to be read as the browser does. */
const TELLING = /url|inherit|data:|dasharray|\\/i;

interface Weight {
  length: number;
  elements: number;
}

/** Gives the drawing as it was weighed, or nothing if it is too heavy or can't be weighed. */
export function weighDrawing(file: Uint8Array<ArrayBuffer>): string | undefined {
  try {
    return readDrawing(file).text;
  } catch {
    return undefined; // also if it is nested more deeply than a script can follow
  }
}

function readDrawing(file: Uint8Array<ArrayBuffer>) {
  const drawing = new DOMParser().parseFromString(decode(file), 'image/svg+xml');
  const root = drawing.documentElement;
  if (root.localName !== 'svg' || TOWER.test(root.textContent ?? '')) refuse();
  const elements = drawing.querySelectorAll('*');
  if (elements.length > MOST_ELEMENTS) refuse();
  const scale = new Scale(drawing);
  for (const sheet of drawing.querySelectorAll('style')) scale.readSheet(sheet);
  for (const element of elements) scale.readElement(element);
  const { length } = scale.weigh(root);
  const most = FREE_WEIGHT + (scale.isAnimated ? 0 : WEIGHT_PER_BYTE * file.length);
  if (!(length <= most)) refuse();
  return { text: new XMLSerializer().serializeToString(root), length, isAnimated: scale.isAnimated };
}

/** A file names its encoding at its beginning, unless it is UTF-8. */
function decode(file: Uint8Array<ArrayBuffer>) {
  const start = new TextDecoder('latin1').decode(file.subarray(0, 200));
  const named = /^<\?xml[^>]+encoding=["']([\w-]+)/.exec(start)?.[1];
  const encoding = start.startsWith('ÿþ') ? 'utf-16le' : start.startsWith('þÿ') ? 'utf-16be' : named;
  return new TextDecoder(encoding).decode(file);
}

function refuse(): never {
  throw new Error('This drawing isn’t shown');
}

class Scale {
  /** Whether it is drawn again for each frame. */
  isAnimated = false;
  /** Whether masks and the like count for all within an element, too. */
  #isAllInherited = false;
  /** Whether the points of lines have marks, and not only their ends. */
  #marksPoints = false;
  /** The length of a dash and the gap behind it, where they are shortest. */
  #shortestDash = Number.POSITIVE_INFINITY;
  readonly #drawing: Document;
  /** What stands in an element's place, such as the target of `use`. */
  readonly #copies = new Map<Element, Element[]>();
  /** What is drawn for an element alone, such as masks, and what is for each element within it, such as patterns. */
  readonly #own = new Map<Element, Element[]>();
  readonly #inherited = new Map<Element, Element[]>();
  readonly #files = new Map<Element, number>();
  readonly #weights = new Map<Element, Weight>();
  readonly #passedOn = new Map<Element, number>();

  constructor(drawing: Document) {
    this.#drawing = drawing;
    for (const element of drawing.querySelectorAll('[id]')) {
      if (/[\s"'()\\%]/.test(element.id)) element.removeAttribute('id'); // references to it could be written in many ways
    }
  }

  /** Leaves only the rules that have been read here: a sheet could import others. */
  readSheet(element: Element) {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(element.textContent ?? '');
    this.#readRules(sheet.cssRules);
    element.textContent = Array.from(sheet.cssRules, ({ cssText }) => cssText).join('\n');
  }

  #readRules(rules: CSSRuleList) {
    for (const rule of rules) {
      this.isAnimated ||= rule instanceof CSSKeyframesRule;
      if ('cssRules' in rule) this.#readRules(rule.cssRules as CSSRuleList);
      if (!('style' in rule) || rule instanceof CSSFontFaceRule) continue;
      const selector = rule instanceof CSSStyleRule ? rule.selectorText : '';
      // Any other selector could mean the copies of a part alone, so that the rule counts for all.
      const isPlain = /^[.#][\w-]+(, [.#][\w-]+)*$/.test(selector);
      const selected = isPlain ? this.#drawing.querySelectorAll(selector) : [this.#drawing.documentElement];
      this.#readStyle(rule.style as CSSStyleDeclaration, selected, isPlain);
    }
  }

  #readStyle(style: CSSStyleDeclaration, elements: Iterable<Element>, isPlain = true) {
    for (const property of style) {
      const value = style.getPropertyValue(property);
      if (/data:|url.*\\|^--.*\\/is.test(property + value)) refuse();
      if (property === 'stroke-dasharray') this.#readDashes(value);
      const isInherited = !isPlain || INHERITED.test(property);
      this.#isAllInherited ||= value === 'inherit' && /^all$|mask|clip-path|filter/.test(property);
      const parts = this.#find(value);
      if (!parts.length) continue;
      this.#marksPoints ||= property === 'marker-mid' || property.startsWith('--');
      for (const element of elements) add(isInherited ? this.#inherited : this.#own, element, parts);
    }
  }

  #readDashes(dashes: string) {
    if (dashes.includes('(')) refuse(); // a variable or a sum could hide it
    const length = sumOf(dashes);
    if (length) this.#shortestDash = Math.min(this.#shortestDash, length);
  }

  readElement(element: Element) {
    const attributes = [...element.attributes];
    if (/^(animate|set$)/.test(element.localName)) {
      this.isAnimated = true;
      if (attributes.some(({ value }) => /url|inherit|href|class|\\/i.test(value))) return element.remove();
      if (element.getAttribute('attributeName') === 'stroke-dasharray')
        for (const name of ['values', 'from', 'to'])
          element.getAttribute(name)?.split(';').forEach(this.#readDashes, this);
    }
    for (const attribute of attributes) {
      const { name, localName, value } = attribute;
      if (localName === 'href' || localName === 'src') this.#readAddress(element, attribute);
      else if (name !== 'style' && /data:/i.test(value)) element.removeAttributeNode(attribute);
      else if (TELLING.test(name + value)) {
        const { style } = document.createElement('i');
        if (name === 'style') style.cssText = value;
        else style.setProperty(name, value);
        this.#readStyle(style, [element]);
      }
    }
  }

  #readAddress(element: Element, attribute: Attr) {
    const address = attribute.value.replace(/[\t\r\n]/g, '').trim();
    const showsFiles = /^(image|feImage|img)$/.test(element.localName);
    if (/^data:/i.test(address)) attribute.value = showsFiles ? this.#readFile(element, address) : '';
    else if (element.localName !== 'a') add(this.#copies, element, this.#find(address));
  }

  /** Weighs a file that is written into the drawing. */
  #readFile(element: Element, address: string) {
    const [, type = '', isBase64, data = ''] = /^data:([^,]*?)(;\s*base64\s*)?,([^#]*)/i.exec(address) ?? [];
    const text = decodeURIComponent(data);
    const file = isBase64 ? Uint8Array.from(atob(text), (byte) => byte.charCodeAt(0)) : new TextEncoder().encode(text);
    if (!/svg|multipart/i.test(type)) {
      this.#files.set(element, (pointsOf(new DataView(file.buffer)) ?? 0) / POINTS_PER_CHARACTER);
      return address;
    }
    const inner = readDrawing(file);
    this.#files.set(element, inner.length);
    this.isAnimated ||= inner.isAnimated;
    return `data:image/svg+xml,${encodeURIComponent(inner.text)}`;
  }

  #find(value: string) {
    return Array.from(value.matchAll(/#([^\s"')]+)/g), ([, id = '']) =>
      this.#drawing.getElementById(decodeURIComponent(id)),
    ).filter((element) => element !== null);
  }

  weigh(element: Element): Weight {
    const known = this.#weights.get(element);
    if (known) return known;
    this.#weights.set(element, { length: Number.POSITIVE_INFINITY, elements: 1 }); // while it is weighed: it may hold itself
    const passedOn = /Gradient$|^stop$/.test(element.localName) ? 0 : this.#weighPassedOn(element);
    let length = (this.#files.get(element) ?? 0) + (/^fe[A-Z]/.test(element.localName) ? FILTER_STEP : ELEMENT);
    let elements = 1;
    for (const { value } of element.attributes) length += value.length;
    length += passedOn * (this.#marksPoints ? length : 1);
    if (this.#shortestDash < Number.POSITIVE_INFINITY) length += lengthOfLine(element) / this.#shortestDash;
    for (const node of element.childNodes) {
      const inner = node instanceof Element ? this.weigh(node) : { length: node.nodeValue?.length ?? 0, elements: 0 };
      length += inner.length;
      elements += inner.elements;
    }
    for (const copy of this.#copies.get(element) ?? []) {
      const inner = this.weigh(copy);
      length += inner.length + passedOn * (this.#marksPoints ? inner.length : inner.elements);
      elements += inner.elements;
    }
    for (const part of this.#own.get(element) ?? []) length += this.weigh(part).length;
    const weight = { length, elements };
    this.#weights.set(element, weight);
    return weight;
  }

  /** The weight of what is drawn for this element since it, or one around it, refers to that. */
  #weighPassedOn(element: Element): number {
    let weight = this.#passedOn.get(element);
    if (weight !== undefined) return weight;
    this.#passedOn.set(element, Number.POSITIVE_INFINITY);
    weight = element.parentElement ? this.#weighPassedOn(element.parentElement) : 0;
    const parts = [this.#inherited, ...(this.#isAllInherited ? [this.#own] : [])];
    for (const part of parts.flatMap((uses) => uses.get(element) ?? [])) weight += this.weigh(part).length;
    this.#passedOn.set(element, weight);
    return weight;
  }
}

function add(uses: Map<Element, Element[]>, element: Element, parts: Element[]) {
  uses.set(element, [...(uses.get(element) ?? []), ...parts]);
}

/** At least the length of the line around a shape. A browser tells only that of a path before it has drawn it. */
function lengthOfLine(shape: Element) {
  if (!(shape instanceof SVGGeometryElement)) return 0;
  if (shape instanceof SVGPathElement)
    return Math.max(shape.getTotalLength(), Number(shape.getAttribute('pathLength')));
  const sizes = Array.from(shape.attributes).filter(({ name }) =>
    /^([rxy][xy12]?|width|height|points|pathLength)$/.test(name),
  );
  return sizes.reduce((sum, { value }) => sum + 8 * sumOf(value), 0);
}

const sumOf = (numbers: string) =>
  Array.from(numbers.matchAll(/[\d.]+(e[+-]?\d+)?/gi), ([number]) => Number(number)).reduce((sum, one) => sum + one, 0);
