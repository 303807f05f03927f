import { Parser } from 'htmlparser2';
import { applyFont, type Canvas, legible, paint, setFill, transform, type Words, widthOf } from './canvas';
import { Gradients } from './gradients';
import { type Outline, withoutPrefix } from './outline';
import { type Element, lengthOf, type Style, StyleSheet } from './style_sheet';

interface Size {
  x: number;
  y: number;
}

/** A part of a line, and how far it stands from the end of the part before it. */
interface Run extends Words {
  dx: number;
  dy: number;
}

const UNSEEN = /^(title|desc|metadata|style|script)$/;
/** What shows elsewhere than it stands, or along a curve. */
const ELSEWHERE = /^(defs|symbol|pattern|mask|clipPath|marker|textPath)$/;
const LINE = /^(div|p|li|tr|h[\dr]|br)$/;
/** Unless a label tells another one, as part of the font's size. */
const LINE_HEIGHT = 1.2;
/** How much wider a text may be than its box, since the device's fonts aren't those that it was made with. */
const TOLERANCE = 1.15;

/** How many parts a line or a label may have. Millions would take gigabytes. */
const MOST_PARTS = 10_000;

const ANCHORS: Record<string, number> = { middle: 0.5, center: 0.5, end: 1, right: 1 };
const FROM_RIGHT = /^[^\p{L}]*[\p{Script=Arabic}\p{Script=Hebrew}]/u;

/**
 * Draws the texts of a drawing (SVG), since `Resvg` doesn't know the device's fonts. It understands what diagrams and
 * charts are written with: lines of text, and plain labels in HTML.
 */
export class TextPainter {
  /** Whether there were any. */
  hasPainted = false;
  readonly #canvas: Canvas;
  readonly #sheet: StyleSheet;
  readonly #gradients: Gradients;
  readonly #open: (Element & { isHidden: boolean; hasChosen?: boolean; around: Size })[] = [];
  /** What a percentage means. */
  #size: Size;
  /** Where the next part of a line begins, and how far it is moved from there. */
  readonly #pen = { x: 0, y: 0, dx: 0, dy: 0 };
  #line: Run[] = [];
  /** The lines of a label in HTML, and where they stand. */
  #label: { lines: Words[]; box: Style } | undefined;
  readonly #parser: Parser;

  /** The canvas must be scaled so that the drawing has the given size. */
  constructor(canvas: Canvas, drawing: string, outline: Outline & { width: number; height: number }) {
    this.#canvas = canvas;
    this.#sheet = new StyleSheet(outline.styleSheet);
    this.#gradients = new Gradients(canvas, outline);
    this.#size = { x: outline.width, y: outline.height };
    this.#parser = new Parser(
      {
        onopentag: (name, attributes) => this.#enter(withoutPrefix(name), attributes),
        ontext: (text) => this.#write(text),
        onclosetag: () => this.#leave(drawing),
      },
      { xmlMode: true },
    );
    this.#parser.end(drawing);
  }

  #enter(name: string, attributes: Record<string, string>) {
    if ((this.#label?.lines.length ?? 0) > MOST_PARTS) throw new Error('Too many lines');
    if (this.#open.length > MOST_PARTS) throw new Error('Too deep');
    const parent = this.#open.at(-1);
    const style = this.#sheet.styleOf({ name, attributes }, this.#open);
    // A `switch` shows the first child that it can.
    const isLeftOut = parent?.name === 'switch' && (parent.hasChosen || !isUnderstood(attributes.systemLanguage));
    if (parent && !isLeftOut && name !== 'foreignObject') parent.hasChosen = true;
    const isHidden = parent?.isHidden || isLeftOut || UNSEEN.test(name) || style.display === 'none';
    this.#open.push({ name, attributes, style, isHidden, around: this.#size });
    this.#canvas.save();
    this.#canvas.globalAlpha *= lengthOf(style.opacity ?? '1', 0, 1);
    transform(this.#canvas, style.transform);
    if (name === 'svg') this.#frame(style, !parent);
    if (name === 'text') Object.assign(this.#pen, { x: 0, y: 0, dx: 0, dy: 0 });
    if (name === 'text' || name === 'tspan') this.#moveTo(style, 0);
    if (name === 'foreignObject' && !isHidden) this.#label = { lines: [{ text: '', style }], box: style };
    if (LINE.test(name)) this.#label?.lines.push({ text: '', style });
    if (this.#label && style.height === '1px') this.#label.box = placeOf(style);
  }

  #write(written: string) {
    const { name = '', style = {}, isHidden } = this.#open.at(-1) ?? {};
    if (isHidden || !(this.#label || this.#open.some((element) => element.name === 'text'))) return;
    const text = /pre/.test(`${style['white-space']}${style['xml:space']}`) ? written : written.replace(/\s+/g, ' ');
    if (!text.trim() && !this.#line.length && !this.#label?.lines.at(-1)?.text) return;
    if (
      this.#open.some((element) => ELSEWHERE.test(element.name)) ||
      /^(tb|vertical)/.test(style['writing-mode'] ?? '')
    )
      throw new Error(`The text in ${name} would be missing`);
    this.hasPainted = true;
    if (this.#label) {
      this.#label.lines.push({ text: legible(`${this.#label.lines.pop()?.text}${text}`), style });
      return;
    }
    // Drawings that were made from a PDF tell the place of each letter.
    const isSpaced = /\d[\s,]+[-.\d]/.test(`${style.x};${style.y};${style.dx};${style.dy}`);
    for (const [at, part] of (isSpaced ? [...text.slice(0, 3 * MOST_PARTS)] : [text]).entries()) {
      if (this.#line.length > MOST_PARTS) throw new Error('Too many letters');
      if (at) this.#moveTo(style, at);
      const { dx, dy } = this.#pen;
      this.#line.push({ text: legible(part), style, dx, dy });
      Object.assign(this.#pen, { dx: 0, dy: 0 });
    }
  }

  #leave(drawing: string) {
    const { name, style = {}, isHidden, around = this.#size } = this.#open.pop() ?? {};
    if (name === 'text') this.#paintLine();
    if (LINE.test(name ?? '')) this.#label?.lines.push({ text: '', style });
    if (name === 'foreignObject' && !isHidden) this.#finishLabel(drawing);
    this.#canvas.restore();
    this.#size = around;
  }

  /** Moves the pen to where a letter of the element stands, if it tells. */
  #moveTo(style: Style, letter: number) {
    const lengthOn = (axis: 'x' | 'y', lengths?: string) => {
      const length = lengths?.trim().split(/[\s,]+/, letter + 1)[letter];
      return length === undefined ? undefined : lengthOf(length, Number(style['font-size']), this.#size[axis]);
    };
    const [x, y] = [lengthOn('x', style.x), lengthOn('y', style.y)];
    if (x !== undefined || y !== undefined) {
      this.#paintLine();
      this.#pen.x = x ?? this.#pen.x;
      this.#pen.y = y ?? this.#pen.y;
    }
    this.#pen.dx += lengthOn('x', style.dx) ?? 0;
    this.#pen.dy += lengthOn('y', style.dy) ?? 0;
  }

  /** Lets the canvas show what an `svg` element shows in its place. */
  #frame(style: Style, isWhole: boolean) {
    const [left = 0, top = 0, width, height] =
      style.viewBox
        ?.trim()
        .split(/[\s,]+/)
        .map(Number) ?? [];
    const size = { ...this.#size };
    if (!isWhole) {
      this.#canvas.translate(lengthOf(style.x, 16, size.x), lengthOf(style.y, 16, size.y));
      size.x = lengthOf(style.width ?? '100%', 16, size.x);
      size.y = lengthOf(style.height ?? '100%', 16, size.y);
    }
    this.#size = width && height ? { x: width, y: height } : size;
    if (!width || !height) return;
    const [x, y] = [size.x / width, size.y / height];
    const scale = Math.min(x, y);
    if (style.preserveAspectRatio === 'none') this.#canvas.scale(x, y);
    else {
      this.#canvas.translate((size.x - scale * width) / 2, (size.y - scale * height) / 2);
      this.#canvas.scale(scale, scale);
    }
    this.#canvas.translate(-left, -top);
  }

  /** A label in a `switch` may be followed by a picture of it, or by a text that is often cut short. */
  #finishLabel(drawing: string) {
    const { lines = [], box = {} } = this.#label ?? {};
    this.#label = undefined;
    const parent = this.#open.at(-1);
    const next = drawing.slice(this.#parser.endIndex + 1, this.#parser.endIndex + 100);
    if (parent?.name === 'switch' && (/^\s*<(?!text|\/)/.test(next) || !lines.some(({ text }) => text.trim()))) return;
    if (parent) parent.hasChosen = true;
    this.#paintLabel(lines, box);
  }

  #paintLabel(label: Words[], box: Style) {
    const [x = 0, y = 0, width = 0, height = 0] = [box.x, box.y, box.width, box.height].map((length) =>
      lengthOf(length, 16, this.#size.x),
    );
    const lines = label.flatMap((words) => this.#wrap(words, width * TOLERANCE));
    const heights = lines.map(
      ({ style }) => Number(style['font-size']) * (Number(style['line-height']) || LINE_HEIGHT),
    );
    this.#pen.y = y + (height - heights.reduce((sum, each) => sum + each, 0)) * shareAbove(box);
    for (const [at, { text, style }] of lines.entries()) {
      const lineHeight = heights[at] ?? 0;
      const anchor = style['text-align'] ?? '';
      const look = { fill: style.color ?? 'black', 'text-anchor': anchor, 'dominant-baseline': 'middle' };
      const words = { text, style: { ...style, ...look, textLength: width > 1 ? String(width) : '' } };
      const share = ANCHORS[anchor] ?? 0;
      const length = widthOf(this.#canvas, words);
      setFill(this.#canvas, style['background-color'] ?? '', 'transparent');
      this.#canvas.fillRect(x + share * (width - length), this.#pen.y, length, lineHeight);
      this.#pen.x = x + share * width;
      this.#pen.y += lineHeight / 2;
      this.#line = [{ ...words, dx: 0, dy: 0 }];
      this.#paintLine();
      this.#pen.y += lineHeight / 2;
    }
  }

  #wrap({ text, style }: Words, width: number): Words[] {
    applyFont(this.#canvas, style);
    if (style['white-space'] === 'nowrap') return text.trim() ? [{ text: text.trim(), style }] : [];
    const lines = [''];
    for (const word of text.trim().split(' ')) {
      const longer = `${lines.at(-1)} ${word}`.trim();
      if (this.#canvas.measureText(longer).width <= width) lines[lines.length - 1] = longer;
      else lines.push(word);
    }
    return lines.filter(Boolean).map((line) => ({ text: line, style }));
  }

  #paintLine() {
    const runs = this.#line.map((run) => ({ ...run, width: widthOf(this.#canvas, run) }));
    this.#line = [];
    const length = runs.reduce((sum, { width, dx }) => sum + width + dx, 0);
    const { direction, 'text-anchor': anchor = '' } = runs[0]?.style ?? {};
    const share = ANCHORS[anchor] ?? 0;
    this.#pen.x -= (direction === 'rtl' ? 1 - share : share) * length;
    const isFromRight = direction === 'rtl' || (runs.length > 1 && runs.every(({ text }) => FROM_RIGHT.test(text)));
    this.#canvas.direction = isFromRight ? 'rtl' : 'ltr';
    if (isFromRight) runs.reverse();
    for (const run of runs) {
      this.#pen.x += run.dx;
      this.#pen.y += run.dy;
      const place = { ...this.#pen, width: run.width };
      paint(this.#canvas, run, { ...place, gradient: this.#gradients.find(run.style.fill, place) });
      this.#pen.x += run.width;
    }
  }
}

const isUnderstood = (languages = navigator.language) =>
  languages.split(',').some((language) => navigator.language.startsWith(language.trim()));

/** Diagram tools put a label into a box that is as large as the drawing, and tell its place by margins. */
const placeOf = (style: Style): Style => ({ ...style, x: style['margin-left'] ?? '', y: style['padding-top'] ?? '' });

function shareAbove({ 'align-items': align = '' }: Style) {
  if (align.includes('start')) return 0;
  return align.includes('end') ? 1 : 0.5;
}
