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
/** A browser compares each rule of a style sheet with each element. More would block the page for seconds. */
const MOST_COMPARISONS = 20_000_000;
/** What it takes to note that an element refers to another one, in comparisons. */
const NOTE = 20;
/** What an element weighs besides its texts. A step of a filter works on every point of the drawing. */
const ELEMENT = 50;
const FILTER_STEP = 1000;
/** The line around a letter. The size of its font could stand anywhere. */
const LETTER_LINE = 1000;
/** How many points of an embedded photo weigh as much as a character. */
const POINTS_PER_CHARACTER = 100;
/** Marks on one letter. With thousands, a browser needs minutes for the line. */
const TOWER = /[\p{M}\p{Emoji_Modifier}\u200d]{30}/u;

/** Properties that count for all within an element, and those that do so for each point of a line. */
const INHERITED = /^(fill|stroke|marker)/;
const MARKS = /^(marker-mid|--)/;
/** What a style can tell of a shape's size. */
const SIZES = ['d', 'r', 'rx', 'ry', 'width', 'height'];
/** What stands in a value that has to be read as the browser does. */
const TELLING = /url|inherit|data:|dasharray|\\/i;

/** What is drawn where an element stands. */
interface Weight {
  length: number;
  elements: number;
  /** At least the number of points that its lines have, and one for each element. */
  points: number;
  /** At least the length of all its lines. */
  line: number;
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
  /** Whether a style sheet may tell how large shapes are. */
  #isSizedBySheet = false;
  #comparisons = 0;
  readonly #drawing: Document;
  readonly #size: number;
  /** What stands in an element's place, such as the target of `use`. */
  readonly #copies = new Map<Element, Set<Element>>();
  /** What is drawn for an element alone, such as masks, and what is for each element within it, such as patterns. */
  readonly #own = new Map<Element, Set<Element>>();
  readonly #inherited = new Map<Element, Set<Element>>();
  readonly #marks = new Map<Element, Set<Element>>();
  /** How many dashes the lines within an element have for each unit of their length. */
  readonly #dashes = new Map<Element, number>();
  readonly #files = new Map<Element, number>();
  readonly #weights = new Map<Element, Weight>();
  readonly #drawn = new Map<Element, number>();

  constructor(drawing: Document) {
    this.#drawing = drawing;
    this.#size = drawing.querySelectorAll('*').length;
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
      this.#compare(this.#size);
      this.isAnimated ||= rule instanceof CSSKeyframesRule;
      if ('cssRules' in rule) this.#readRules(rule.cssRules as CSSRuleList);
      if (!('style' in rule) || rule instanceof CSSFontFaceRule) continue;
      const selector = rule instanceof CSSStyleRule ? rule.selectorText : '';
      // Any other selector could mean the copies of a part alone, so that the rule counts for all.
      const isPlain = /^[.#][\w-]+(, [.#][\w-]+)*$/.test(selector);
      const selected = isPlain ? this.#drawing.querySelectorAll(selector) : [this.#drawing.documentElement];
      const style = rule.style as CSSStyleDeclaration;
      this.#readStyle(style, selected, isPlain);
      this.#isSizedBySheet ||= SIZES.some((name) => style.getPropertyValue(name)) && this.#mayMeanShapes(selector);
    }
  }

  #compare(times: number) {
    this.#comparisons += times;
    if (this.#comparisons > MOST_COMPARISONS) refuse();
  }

  #mayMeanShapes = (selector: string) =>
    /^$|[:&]/.test(selector) || Array.from(this.#drawing.querySelectorAll(selector)).some(isShape);

  #readStyle(style: CSSStyleDeclaration, elements: Iterable<Element>, isPlain = true) {
    for (const property of style) {
      const value = style.getPropertyValue(property);
      if (/data:|url.*\\|^--.*\\|^(all|mask[^:]*|clip-path|filter):(.*[, ])?inherit\b/is.test(`${property}:${value}`))
        refuse();
      if (property === 'stroke-dasharray') this.#readDashes(value, elements);
      const parts = this.#find(value);
      if (!parts.length) continue;
      const isInherited = !isPlain || INHERITED.test(property);
      const uses = MARKS.test(property) ? this.#marks : isInherited ? this.#inherited : this.#own;
      for (const element of elements) this.#add(uses, element, parts);
    }
  }

  #readDashes(dashes: string, elements: Iterable<Element>) {
    if (/[(%]|[a-z]m|ex/.test(dashes)) refuse(); // their length can't be told
    const density = 1 / (sumOf(dashes) || Number.POSITIVE_INFINITY);
    for (const element of elements) this.#dashes.set(element, density + (this.#dashes.get(element) ?? 0));
  }

  readElement(element: Element) {
    const attributes = [...element.attributes];
    if (/^(animate|set$)/.test(element.localName)) {
      this.isAnimated = true;
      if (attributes.some(({ value }) => /url|inherit|href|class|\\/i.test(value))) return element.remove();
      if (element.getAttribute('attributeName') === 'stroke-dasharray')
        for (const name of ['values', 'from', 'to'])
          for (const dashes of element.getAttribute(name)?.split(';') ?? [])
            this.#readDashes(dashes, [this.#drawing.documentElement]);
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
    else if (element.localName !== 'a') this.#add(this.#copies, element, this.#find(address));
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

  #add(uses: Map<Element, Set<Element>>, element: Element, parts: Element[]) {
    this.#compare(NOTE * parts.length);
    const known = uses.get(element) ?? new Set();
    for (const part of parts) known.add(part);
    uses.set(element, known);
  }

  weigh(element: Element): Weight {
    const known = this.#weights.get(element);
    if (known) return known;
    this.#weights.set(element, { length: Number.POSITIVE_INFINITY, elements: 1, points: 0, line: 0 }); // it may hold itself
    const weight = {
      length: (this.#files.get(element) ?? 0) + (/^fe[A-Z]/.test(element.localName) ? FILTER_STEP : ELEMENT),
      elements: /Gradient$|^stop$/.test(element.localName) ? 0 : 1,
      points: pointsOfLine(element),
      line: this.#dashes.size ? lengthOfLine(element) : 0,
    };
    for (const { value } of element.attributes) weight.length += value.length;
    for (const node of element.childNodes) if (!(node instanceof Element)) weight.length += node.nodeValue?.length ?? 0;
    for (const part of [...element.children, ...(this.#copies.get(element) ?? [])]) {
      const inner = this.weigh(part);
      weight.length += inner.length;
      weight.elements += inner.elements;
      weight.points += inner.points;
      weight.line += inner.line;
    }
    weight.length += this.#weighAll(this.#own, element) + this.#weighPassedOn(element, weight);
    this.#weights.set(element, weight);
    return weight;
  }

  /** The weight of what is drawn for all within an element since it refers to that. */
  #weighPassedOn(element: Element, { elements, points, line }: Weight) {
    const dashes = this.#dashes.get(element);
    if (dashes && this.#isSizedBySheet) refuse();
    const painted = this.#weighAll(this.#inherited, element) * elements + this.#weighAll(this.#marks, element) * points;
    return painted + (dashes ? dashes * line : 0);
  }

  #weighAll = (uses: Map<Element, Set<Element>>, element: Element) =>
    Array.from(uses.get(element) ?? []).reduce((sum, part) => sum + this.#weighDrawn(part), 0);

  /** The weight of a part such as a mask or a pattern, for which also counts what stands around it. */
  #weighDrawn(part: Element) {
    let length = this.#drawn.get(part);
    if (length !== undefined) return length;
    this.#drawn.set(part, Number.POSITIVE_INFINITY);
    const weight = this.weigh(part);
    length = weight.length;
    if (weight.elements)
      for (let outer = part.parentElement; outer; outer = outer.parentElement)
        length += this.#weighPassedOn(outer, weight);
    this.#drawn.set(part, length);
    return length;
  }
}

const isShape = (element: Element) => element instanceof SVGGeometryElement;

/** The points of a path, or of a line that lists them. */
const pointsIn = (shape: Element) => sizeOf(shape, 'd') || (shape.getAttribute('points') ?? '');

const pointsOfLine = (shape: Element) => 1 + (pointsIn(shape).match(/\.?\d+|z/gi)?.length ?? 0);

/** At least the length of the line around a shape. Not a number if that depends on something else, as with "100%". */
function lengthOfLine(shape: Element) {
  if (shape instanceof SVGTextElement) return LETTER_LINE * (shape.textContent?.length ?? 0);
  if (!isShape(shape)) return 0;
  const sizeIn = (name: string) => Number(sizeOf(shape, name).replace(/px$|auto/, ''));
  const straight = Math.hypot(sizeIn('x2') - sizeIn('x1'), sizeIn('y2') - sizeIn('y1'));
  const round = 7 * ['r', 'rx', 'ry', 'width', 'height'].reduce((sum, name) => sum + sizeIn(name), 0);
  return Math.max(lengthOfPath(pointsIn(shape)) + straight + round, sizeIn('pathLength'));
}

/** What a shape tells of its size, by an attribute or by its own style, which comes first. */
const sizeOf = (shape: Element, name: string) =>
  (shape as SVGElement).style?.getPropertyValue(name).replace(/^path\("(.*)"\)$/, '$1') ||
  (shape.getAttribute(name) ?? '');

/** Other shapes tell their length only once they have been drawn. */
function lengthOfPath(points: string) {
  if (!points) return 0;
  const path = document.createElementNS('http://www.w3.org/2000/svg', 'path');
  path.setAttribute('d', /^\s*m/i.test(points) ? points : `M${points}z`);
  return path.getTotalLength();
}

const sumOf = (numbers: string) =>
  Array.from(numbers.matchAll(/[\d.]+(e[+-]?\d+)?/gi), ([number]) => Number(number)).reduce((sum, one) => sum + one, 0);
