/**
 * A drawing (SVG) can use its own parts again and again: 1500 characters may hold ten million shapes, and block the page
 * for as long as it shows them. So drawings of others are weighed first, as if each use of a part were written out.
 */
import { MOST_SMOOTH_POINTS, pointsIn } from './picture_size';

/**
 * The weight that a drawing may have, in characters: beyond it a browser needs seconds. An animated one is drawn again for
 * each frame. How long its file is says nothing, since that can hold anything that isn't drawn.
 */
const MOST_WEIGHT = 15_000_000;
const MOST_ANIMATED_WEIGHT = 1_000_000;
/** Reading more would itself block the page, as would comparing more elements with the properties in a style sheet. */
const MOST_LETTERS = 20_000_000;
const MOST_LETTERS_IN_LINE = 2_000_000;
const MOST_ELEMENTS = 100_000;
const MOST_LETTERS_IN_WAVES = 50_000;
const MOST_LETTERS_IN_FONTS = 1000;
/** How many elements may stand within each other. With five hundred, a browser's tab can crash. */
const MOST_LEVELS = 80;
const MOST_COMPARISONS = 20_000_000;
/** How long weighing may take. What takes longer would hold up the page too when it is drawn. */
const PATIENCE_MS = 3000;
/** What elements may refer to, all together. */
const MOST_USES = 1_000_000;
/** What an element weighs besides its texts. A step of a filter works on every point of the drawing, some in earnest. */
const ELEMENT = 200;
const FILTER_STEP = 4000;
const HARD_STEP = 50_000;
/** How often the picture may go through a filter, since each step is worked out again for each that goes on from it. */
const MOST_WAYS = 1000;
const MOST_FILTER_FUNCTIONS = 3;
const HARD_STEPS = /^fe(Turbulence|ConvolveMatrix|Morphology|\w+Lighting)$/;
/** The weight of a dash. The wider it is for its length, the more others it lies on. */
const DASH = 5;
/** What a letter weighs that is drawn. */
const LETTER = 50;
/** What a character of a long style weighs for each element that has it. */
const LONG_STYLE = 5;
const SHORT_STYLE = 300;
/** How many points of an embedded photo weigh as much as a character. */
const POINTS_PER_CHARACTER = 10;
/** The line around a letter, whose font may have any size, and around a shape whose size depends on others. */
const LETTER_LINE = 1000;
const UNKNOWN_LINE = 1e9;
const UNKNOWN_WIDTH = 100;
/** The points of a line that may cross itself as it likes. */
const FREE_POINTS = 1000;
/** Marks on one letter. With thousands, a browser needs minutes for the line. */
const TOWER = /[\p{M}\p{Cf}\p{Emoji_Modifier}]{30}/u;

const SIZE = /^(r[xy]?|[xy][12]|width|height|pathLength)$/;
const PAINT = /^(d$|points$|vector|fill|stroke|marker|mask|clip-path|filter)/;
/** The properties that drawing programs write. Others may multiply shadows, texts or boxes. */
const KNOWN_STYLE =
  /^(--|-webkit-mask|align|animation|background-(color|image|position|repeat|size)|baseline|border-(?!image|collapse)|bottom|box-sizing|clip|color|cursor|column-gap|c[xy]$|d$|direction|display|dominant|fill|filter|flex|flood|font|height|image-rendering|isolation|justify|left|letter-spacing|lighting|line-height|list-style-(?!image)|margin|marker|mask|max-|min-|mix-blend|object|offset|opacity|order|outline|overflow|padding|paint-order|pointer-events|position|r[xy]?$|right|rotate|row-gap|scale|shape-rendering|stop|stroke|text-|top$|transform|transition|translate|unicode|user-select|vector-effect|vertical-align|visibility|white-space|width|word|writing-mode|[xy]$|z-index)/;
/** A style of nothing but colours and fonts. */
const PLAIN_STYLE =
  /^(\s*((fill|stroke|color|font|stop|opacity|display|overflow|text-align|text-anchor)(-(?!dash|width)[a-z]+)*\s*:[\w\s.,#%'"-]*|stroke-dash\w+\s*:\s*(none|0))(;|$))*$/i;
/** The properties that may have a variable. */
const MAY_VARY = /^(background|border|color|fill|flood|font|lighting|stop|stroke)/;
/** What can't be followed: drawings in a style, escaped names, references taken from elsewhere, and variables that grow. */
const RIDDLE =
  /^[^:]+:.*data:|^--.*var\([^()]*\).*var\(|^(--|fill|stroke|marker|mask|clip|filter).*\\|^(?=.*url).*\\|^(all|mask[^:]*|clip-path|filter):.*inherit/is;

/** Elements that take their time even while they are only read, and names that stand for whole elements. */
const TRAPS_FOR_READERS =
  /<([^\s<>/]*:)?(video|audio)[\s/>]|<!ENTITY(?!\s+\w{1,40}\s+"[^"<&]{0,100}"\s*>)|<!ATTLIST[^<>"']*["']/;
/** What else a drawing has defined, such as the addresses of its namespaces. */
const OWN_NAMES = /&(?!(?:#\w+|amp|lt|gt|quot|apos);)/;
const MOST_OWN_NAMES = 1000;
const KNOWN_RULES = [
  CSSStyleRule,
  CSSFontFaceRule,
  CSSKeyframeRule,
  CSSKeyframesRule,
  CSSMediaRule,
  CSSNamespaceRule,
  CSSSupportsRule,
];
/** For such a selector, a browser compares each element with all beside it. */
const COMPARES_NEIGHBOURS = /[~+](?!=)|:has|\([^)]*(\(|[^,\s]\s)/i;
/** What diagrams write their labels with. Others, such as quotations, videos and dates, cost far more than they look. */
const LABEL =
  /^(a|b|blockquote|body|br|center|code|div|em|font|h\d|hr|i|img|label|li|ol|p|pre|s|small|span|strong|sub|sup|table|tbody|td|th|thead|tr|u|ul)$/;
/** What an animation may not change, or change to. */
const UNKNOWN_ANIMATION = /url|inherit|href|class|\\|^(d|points|stroke-width)$/i;
/** A number with five digits or more before its point. */
const HUGE_NUMBER = /(?<![\d.])\d{5}|\de\+?\d/i;

/** The page's content security policy holds for parsed drawings too: each style would be refused, and take its time. */
const HIDE_STYLES = [/(?<!unread-)\bstyle(?=\s*=)/g, 'unread-style'] as const;
const SHOW_STYLES = [/\bunread-style(?=\s*=)/g, 'style'] as const;

const SVG = 'http://www.w3.org/2000/svg';

/** What is counted of all that is drawn where an element stands. There are at most so many points and so long lines. */
const MEASURES = ['characters', 'elements', 'points', 'line'] as const;
type Weight = Record<(typeof MEASURES)[number] | 'levels', number>;
const NOTHING: Weight = { characters: 0, elements: 0, points: 0, line: 0, levels: 0 };

/** Something drawn in an element's place, or again for each element, each point, or each unit of line within it. */
interface Use {
  part: Element | Weight;
  each?: keyof Weight;
}
const uses = new WeakMap<Element, Use[]>();
let usesOfDrawing = 0;
let deadline = 0;
let widestLine = 1;

/** Gives the drawing as it was weighed, and its share of the greatest weight. Nothing if it is too heavy or can't be weighed. */
export function weighDrawing(file: Uint8Array<ArrayBuffer>): { text: string; share: number } | undefined {
  begin();
  try {
    return readDrawing(decode(file));
  } catch {
    return undefined; // also if a part holds itself, or more parts within each other than a script can follow
  }
}

/** Gives the picture that stands in a `data:` address as it was weighed, or nothing if it is too heavy. */
export function weighAddress(address: string): string | undefined {
  begin();
  try {
    const file = readFile(address);
    return file.characters <= MOST_ANIMATED_WEIGHT ? file.address : undefined;
  } catch {
    return undefined;
  }
}

function begin() {
  usesOfDrawing = 0;
  widestLine = 1;
  deadline = performance.now() + PATIENCE_MS;
}

function goOn() {
  if (performance.now() > deadline) refuse();
}

function readDrawing(written: string) {
  if (written.length > MOST_LETTERS || written.split(/<(?=[^/!?])/).length > MOST_ELEMENTS) refuse();
  if (TRAPS_FOR_READERS.test(written) || written.split(OWN_NAMES).length > MOST_OWN_NAMES) refuse();
  const drawing = new DOMParser().parseFromString(written.replaceAll(...HIDE_STYLES), 'image/svg+xml');
  const root = drawing.documentElement;
  const elements = drawing.querySelectorAll('*');
  const sheets = drawing.querySelectorAll('style');
  const properties = Array.from(sheets, ({ textContent }) => textContent)
    .join()
    .split(/[{:,]/).length;
  if (root.localName !== 'svg' || drawing.querySelector('[style]') || TOWER.test(root.textContent ?? '')) refuse();
  if (elements.length * properties > MOST_COMPARISONS) refuse();
  for (const element of elements) {
    if (/[\s"'()\\%=]/.test(element.id)) element.removeAttribute('id'); // references to it could be written in many ways
    if (element.getAttribute('class')?.includes('=')) element.removeAttribute('class');
  }
  for (const filter of drawing.querySelectorAll('filter')) readSteps(filter);
  // Animations go before anything is looked up, since another part may have the same id.
  for (const element of elements) if (isUnknownAnimation(element)) element.remove();
  sheets.forEach(readSheet);
  elements.forEach(readElement);
  const text = new XMLSerializer().serializeToString(root).replaceAll(...SHOW_STYLES);
  const isAnimated = /animate|keyframes|(<|:|3[AC])set\b/i.test(text);
  const { characters, levels } = weigh(root);
  const share = characters / (isAnimated ? MOST_ANIMATED_WEIGHT : MOST_WEIGHT);
  if (!(levels <= MOST_LEVELS && share <= 1)) refuse();
  return { text, characters, share };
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

/** Leaves only the rules that have been read here: a sheet could import others. */
function readSheet(element: Element) {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(element.textContent ?? '');
  readRules(sheet.cssRules, element.ownerDocument);
  element.textContent = Array.from(sheet.cssRules, ({ cssText }) => cssText).join('\n');
}

function readRules(rules: CSSRuleList, drawing: Document) {
  for (const rule of rules) {
    if (!KNOWN_RULES.some((kind) => rule instanceof kind)) refuse();
    if (rule instanceof CSSFontFaceRule && /local\(.*local\(.*local\(/s.test(rule.cssText)) refuse();
    if ('cssRules' in rule) readRules(rule.cssRules as CSSRuleList, drawing);
    if (!('style' in rule) || rule instanceof CSSFontFaceRule) continue;
    if (rule instanceof CSSStyleRule && (COMPARES_NEIGHBOURS.test(rule.selectorText) || rule.cssRules.length)) refuse();
    // A selector that looks around could mean the copies of a part, but not the part itself.
    const selector = rule instanceof CSSStyleRule && !/[:[&]/.test(rule.selectorText) ? rule.selectorText : '*';
    readStyle(rule.style as CSSStyleDeclaration, [...drawing.querySelectorAll(selector)]);
  }
}

/** Reads a style, and gives what stays of it. A drawing may have a hundred thousand, most of which only name a colour. */
function styleOf(text: string, element: Element) {
  if (text.length < MOST_LETTERS_IN_FONTS && PLAIN_STYLE.test(text)) return text;
  const { style } = document.createElementNS(SVG, 'g'); // where numbers need no unit, unlike in HTML
  style.cssText = text;
  readStyle(style, [element]);
  return style.cssText;
}

/** Browsers ignore breaks in addresses. */
const withoutBreaks = (text: string) => text.replace(/[\t\r\n]/g, '');

/** Leaves out what no drawing program writes. */
function readStyle(style: CSSStyleDeclaration, elements: Element[]) {
  for (const name of [...style]) {
    const value = style.getPropertyValue(name);
    const isLong = value.length > SHORT_STYLE;
    const isVariable = /^$|var\(/i.test(value); // it is empty if a variable stands for several properties
    if (
      !KNOWN_STYLE.test(name) ||
      /^background.*url|^list.*["']/i.test(name + value) ||
      isEndless(name, value) ||
      (name.startsWith('--') ? isLong : isVariable && !MAY_VARY.test(name))
    )
      style.removeProperty(name);
    else {
      readProperty(name, value, elements);
      if (isLong) addUses(elements, [{ ...NOTHING, characters: LONG_STYLE * value.length }]);
    }
  }
}

const isUnknownAnimation = ({ localName, attributes }: Element) =>
  /^(animate|set$)/.test(localName) &&
  Array.from(attributes).some(({ value }) => UNKNOWN_ANIMATION.test(value) || HUGE_NUMBER.test(value));

function readElement(element: Element) {
  goOn();
  const { localName, namespaceURI } = element;
  const attributes = [...element.attributes];
  if (/xhtml|MathML/.test(namespaceURI ?? '') && !LABEL.test(localName)) refuse();
  if (/^fe[A-Z]|^filter$/.test(localName) && attributes.some(({ value }) => HUGE_NUMBER.test(value))) refuse();
  if (element.getAttribute('attributeName') === 'stroke-dasharray')
    for (const dashes of ['values', 'from', 'to'].flatMap((name) => element.getAttribute(name)?.split(';') ?? []))
      readProperty('stroke-dasharray', dashes, [element.ownerDocument.documentElement]);
  for (const attribute of attributes) {
    const { name, value } = attribute;
    if (/^(col|row)?span$/.test(name) && value.length > 2) element.removeAttributeNode(attribute);
    else if (attribute.localName === 'href' || name === 'src') readAddress(element, attribute);
    else if (name === 'unread-style') attribute.value = styleOf(value, element);
    else if (/data:/i.test(withoutBreaks(value))) element.removeAttributeNode(attribute);
    else if (isEndless(name, value)) element.removeAttributeNode(attribute);
    else if (PAINT.test(name) || SIZE.test(name)) readProperty(name, value, [element]);
  }
}

/** Thousands of fonts, filters that go on from each other, and lines that aren't weighed. */
const isEndless = (name: string, value: string) =>
  (name.startsWith('font') && value.length > MOST_LETTERS_IN_FONTS) ||
  (name === 'filter' && value.split('(').length > MOST_FILTER_FUNCTIONS + 1) ||
  (name === 'clip-path' && /path\(/i.test(value));

/** Refuses a filter whose steps are worked out again and again, see `MOST_WAYS`. */
function readSteps(filter: Element) {
  const ways = new Map([
    ['SourceGraphic', 1],
    ['SourceAlpha', 1],
  ]);
  let last = 1;
  for (const step of filter.children) {
    const parts = step.localName === 'feMerge' ? [...step.children] : [step];
    const inputs = parts.flatMap((part) =>
      (/Blend|Composite|Displacement/.test(part.localName) ? ['in', 'in2'] : ['in']).map((name) =>
        part.getAttribute(name),
      ),
    );
    last = inputs.reduce((sum, name) => sum + (ways.get(name ?? '') ?? last), 0); // without a known name, the step before
    if (last > MOST_WAYS) refuse();
    const result = step.getAttribute('result');
    if (result) ways.set(result, last);
  }
}

function readAddress(element: Element, attribute: Attr) {
  const address = withoutBreaks(attribute.value).trim();
  const showsFiles = /^(image|feImage|img)$/.test(element.localName);
  if (/^data:/i.test(address)) {
    const file = showsFiles ? readFile(address) : { address: '', characters: 0 };
    attribute.value = file.address;
    addUses([element], [{ ...NOTHING, characters: file.characters }]);
  } else if (element.localName !== 'a') addUses([element], partsIn(address, element));
}

/** Weighs a file that is written into an address. */
function readFile(address: string) {
  const [, type = '', isBase64, data = ''] = /^data:([^,]*?)(;\s*base64\s*)?,([^#]*)/i.exec(address) ?? [];
  const text = decodeURIComponent(data);
  const file = isBase64 ? Uint8Array.from(atob(text), (byte) => byte.charCodeAt(0)) : new TextEncoder().encode(text);
  const drawing = /svg|multipart/i.test(type) ? readDrawing(decode(file)) : undefined;
  const points = drawing ? 0 : pointsIn(file);
  if (points > MOST_SMOOTH_POINTS) refuse();
  const characters = drawing?.characters ?? points / POINTS_PER_CHARACTER;
  return { address: drawing ? `data:image/svg+xml,${encodeURIComponent(drawing.text)}` : address, characters };
}

/** Notes what a property lets elements draw. */
function readProperty(name: string, value: string, elements: Element[]) {
  if (RIDDLE.test(withoutBreaks(`${name}:${value}`))) refuse();
  if (/^(filter|(-webkit-)?mask(-image)?|mix-blend-mode)$/.test(name)) addUses(elements, [weighEffects(value)]);
  if (name === 'text-shadow') addUses(elements, [weighEffects(value)], 'elements');
  const each = /^(marker-mid|--)/.test(name) ? 'points' : /^(fill|stroke|marker)/.test(name) ? 'elements' : undefined;
  if (name === 'stroke-width') widestLine = Math.max(widestLine, Number.parseFloat(value) || UNKNOWN_WIDTH);
  if (name === 'stroke-dasharray') addUses(elements, [weighDashes(value)], 'line');
  else if (name === 'd' || name === 'points') addUses(elements, [weighLine(value.replace(/^path\("|"\)$/g, ''))]);
  else if (SIZE.test(name)) addUses(elements.filter(isShape), [weighSize(name, value)]);
  else if (name === 'vector-effect' && value !== 'none') addUses(elements, [{ ...NOTHING, line: UNKNOWN_LINE }]);
  else if (value.includes('#')) addUses(elements, partsIn(value, elements[0]), each);
  else if (/context-/i.test(value)) addUses(elements, patternsAround(elements[0]), each);
}

/** Functions such as `blur()` and layers that are blended into each other. */
const weighEffects = (value: string) => ({
  ...NOTHING,
  characters: /^(none|normal|initial)$/.test(value)
    ? 0
    : value.split(/[(,]/).length * (/^(blur|drop)/.test(value) ? HARD_STEP : FILTER_STEP),
});

function addUses(elements: Element[], parts: Use['part'][], each?: Use['each']) {
  usesOfDrawing += elements.length * parts.length;
  if (usesOfDrawing > MOST_USES) refuse();
  for (const element of elements) {
    const known = uses.get(element) ?? [];
    for (const part of parts) known.push({ part, each });
    uses.set(element, known);
  }
}

const partsIn = (value: string, element?: Element) =>
  Array.from(withoutBreaks(value).matchAll(/#([^\s"')]+)/g), ([, id = '']) =>
    element?.ownerDocument.getElementById(decodeURIComponent(id)),
  ).filter((part) => part instanceof Element);

/** A marker may be filled as the line that it stands on. */
const patternsAround = (element?: Element) => [...(element?.ownerDocument.querySelectorAll('pattern') ?? [])];

const isShape = (element: Element) => element instanceof SVGGeometryElement;

/** The dashes on each unit of a line. */
function weighDashes(pattern: string) {
  if (/[(%]|\d(?!e[-+\d]|p[xtc]|[mc]m|in)[a-z]/i.test(pattern)) refuse(); // their length can't be told
  const numbers = Array.from(pattern.matchAll(/[\d.]+(e[+-]?\d+)?/gi), ([number]) => Number(number));
  const length = numbers.reduce((sum, number) => sum + number, 0);
  return {
    ...NOTHING,
    get characters() {
      return length && (DASH / length) * Math.max(1, widestLine / length);
    },
  };
}

/** The line around a shape is at most as long as what its sizes give together. */
function weighSize(name: string, size: string) {
  const length = Math.abs(Number(size.replace(/px$|auto|none/, '')));
  return { ...NOTHING, line: Number.isNaN(length) ? UNKNOWN_LINE : length * (name.startsWith('r') ? 7 : 2) };
}

/** The longer a line is for its extent, the more often it may cross itself. A browser needs time for each crossing. */
function weighLine(text: string) {
  if (text.length > MOST_LETTERS_IN_LINE || /(?<![\d.])\d{8}|\de\+?\d/i.test(text)) refuse();
  if (text.length > MOST_LETTERS_IN_WAVES && /t/i.test(text)) refuse(); // each of its curves continues the one before
  const path = document.createElementNS(SVG, 'path');
  const draw = (end = text.length) => {
    goOn();
    path.setAttribute('d', (/^\s*m/i.test(text) ? text : `M${text}z`).slice(0, end + 99));
    return path;
  };
  const weight = { ...NOTHING, points: countPoints(text), line: draw().getTotalLength() };
  if (weight.points < FREE_POINTS) return weight;
  // Some far points could make it seem wide. So its extent is the way between most of its points.
  const some = Array.from({ length: 9 }, () => draw(Math.random() * text.length).getPointAtLength(weight.line));
  const ways = some.flatMap((a) => some.map((b) => Math.hypot(a.x - b.x, a.y - b.y))).sort((a, b) => a - b);
  return { ...weight, characters: (weight.line / (ways[20] ?? 0)) ** 2 / 150 };
}

const countPoints = (text: string) => text.match(/\.?\d+|z/gi)?.length ?? 0;

/** What is drawn where an element stands. */
const weigh = remembering((element) => {
  const weight = { ...NOTHING, characters: weighElement(element), points: 1 };
  if (element instanceof SVGTextElement) weight.line = LETTER_LINE * (element.textContent?.length ?? 0);
  for (const { value } of element.attributes) weight.characters += value.length;
  if (element.closest('text, foreignObject'))
    for (const { nodeValue } of element.childNodes) weight.characters += LETTER * (nodeValue?.trim().length ?? 0);
  for (const { part, each } of uses.get(element) ?? []) if (!each) add(weight, weighPart(part));
  if (!/Gradient$|^stop$/.test(element.localName)) {
    weight.elements++;
    const burden = weighBurden(element);
    for (const measure of MEASURES) weight.characters += burden[measure] * weight[measure];
  }
  for (const child of element.children) add(weight, weigh(child));
  if (element.localName === 'clipPath' && element.childElementCount > 1) weight.characters += weight.points ** 2 / 10;
  return weight;
});

function weighElement(element: Element) {
  const { localName } = element;
  const radius = Number.parseFloat(element.getAttribute('radius') ?? '0');
  if (HARD_STEPS.test(localName))
    return HARD_STEP * (1 + radius + (element.getAttribute('kernelMatrix')?.length ?? 0) / 20);
  return /^fe[A-Z]/.test(localName) ? FILTER_STEP : ELEMENT;
}

/** The characters that are drawn again for each element, point and unit of line there. */
const weighBurden = remembering((element) => {
  const burden = { ...(element.parentElement ? weighBurden(element.parentElement) : NOTHING) };
  for (const { part, each } of uses.get(element) ?? []) if (each) burden[each] += weighPart(part).characters;
  return burden;
});

const weighPart = (part: Use['part']) => (part instanceof Element ? weigh(part) : part);

function add(weight: Weight, more: Weight) {
  for (const measure of MEASURES) weight[measure] += more[measure];
  weight.levels = Math.max(weight.levels, more.levels + 1);
}

function remembering(find: (element: Element) => Weight): (element: Element) => Weight {
  const known = new WeakMap<Element, Weight>();
  return (element) => {
    const weight = known.get(element) ?? find(element);
    known.set(element, weight);
    return weight;
  };
}
