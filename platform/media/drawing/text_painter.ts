import { Parser } from 'htmlparser2';
import { applyFont, type Canvas, legible, paint, transform, type Words, widthOf } from './canvas';
import { type Element, lengthOf, type Style, StyleSheet } from './style_sheet';

/** A part of a line, and how far it stands from the end of the part before it. */
interface Run extends Words {
  dx: number;
  dy: number;
}

const UNSEEN = /^(title|desc|metadata|style|script)$/;
/** What shows elsewhere than it stands, or along a curve. */
const ELSEWHERE = /^(defs|symbol|pattern|mask|clipPath|marker|textPath)$/;
const LINE = /^(div|p|li|tr|h\d|br)$/;
const LINE_HEIGHT = 1.5;
/** How much wider a text may be than its box, since the device's fonts aren't those that it was made with. */
const TOLERANCE = 1.15;

const ANCHORS: Record<string, number> = { middle: 0.5, center: 0.5, end: 1, right: 1 };
/**
 * Draws the texts of a drawing (SVG), since `Resvg` doesn't know the device's fonts. It understands what diagrams and
 * charts are written with: lines of text, and plain labels in HTML.
 */
export class TextPainter {
  /** Whether there were any. */
  hasPainted = false;
  readonly #canvas: Canvas;
  readonly #sheet: StyleSheet;
  readonly #open: (Element & { isHidden: boolean; hasChosen?: boolean })[] = [];
  readonly #size: { x: number; y: number };
  /** Where the next part of a line begins, and how far it is moved from there. */
  readonly #pen = { x: 0, y: 0, dx: 0, dy: 0 };
  #line: Run[] = [];
  /** The lines of a label in HTML, and the style of the last one. */
  #label: { lines: string[]; style: Style } | undefined;

  /** The canvas must be scaled so that the drawing has the given size. */
  constructor(canvas: Canvas, drawing: string, size: { width: number; height: number }) {
    this.#canvas = canvas;
    this.#sheet = new StyleSheet(drawing);
    this.#size = { x: size.width, y: size.height };
    const parser = new Parser(
      {
        onopentag: (name, attributes) => this.#enter(name, attributes),
        ontext: (text) => this.#write(text),
        onclosetag: () => this.#leave(),
      },
      { xmlMode: true },
    );
    parser.end(drawing);
  }

  #enter(name: string, attributes: Record<string, string>) {
    const parent = this.#open.at(-1);
    const style = this.#sheet.styleOf({ name, attributes }, this.#open);
    // A `switch` shows the first child that it can. After a label in HTML comes what stands for it.
    const isLeftOut = parent?.name === 'switch' && (name === 'foreignObject' || parent.hasChosen);
    if (parent && !isLeftOut) parent.hasChosen = true;
    const isHidden = parent?.isHidden || isLeftOut || UNSEEN.test(name) || style.display === 'none';
    this.#open.push({ name, attributes, style, isHidden });
    this.#canvas.save();
    this.#canvas.globalAlpha *= Number(style.opacity ?? 1);
    transform(this.#canvas, style.transform);
    if (name === 'svg') this.#frame(style, !parent);
    if (name === 'text') Object.assign(this.#pen, { x: 0, y: 0, dx: 0, dy: 0 });
    if (name === 'text' || name === 'tspan') this.#moveTo(style, 0);
    if (name === 'foreignObject' && !isHidden) this.#label = { lines: [''], style };
    if (LINE.test(name)) this.#label?.lines.push('');
  }

  #write(written: string) {
    const { name = '', style = {}, isHidden } = this.#open.at(-1) ?? {};
    if (isHidden || !(this.#label || this.#open.some((element) => element.name === 'text'))) return;
    const text = /pre/.test(`${style['white-space']}${style['xml:space']}`) ? written : written.replace(/\s+/g, ' ');
    if (!text.trim() && !this.#line.length && !this.#label?.lines.at(-1)) return;
    if (this.#open.some((element) => ELSEWHERE.test(element.name)))
      throw new Error(`The text in ${name} would be missing`);
    this.hasPainted = true;
    if (this.#label) {
      this.#label.style = style;
      this.#label.lines.push(legible(`${this.#label.lines.pop()}${text}`));
      return;
    }
    // Drawings that were made from a PDF tell the place of each letter.
    const isSpaced = /\d[\s,]+[-.\d]/.test(`${style.x};${style.y};${style.dx};${style.dy}`);
    for (const [at, part] of (isSpaced ? [...text] : [text]).entries()) {
      if (at) this.#moveTo(style, at);
      const { dx, dy } = this.#pen;
      this.#line.push({ text: legible(part), style, dx, dy });
      Object.assign(this.#pen, { dx: 0, dy: 0 });
    }
  }

  #leave() {
    const { name, style = {}, isHidden } = this.#open.pop() ?? {};
    if (name === 'text') this.#paintLine();
    if (name === 'foreignObject' && !isHidden) this.#paintLabel(style);
    this.#canvas.restore();
  }

  /** Moves the pen to where a letter of the element stands, if it tells. */
  #moveTo(style: Style, letter: number) {
    const lengthOn = (axis: 'x' | 'y', lengths?: string) => {
      const length = lengths?.trim().split(/[\s,]+/)[letter];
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
    if (!width || !height) return;
    const [x, y] = [size.x / width, size.y / height];
    const scale = Math.min(x, y);
    if (style.preserveAspectRatio === 'none') this.#canvas.scale(x, y);
    else {
      this.#canvas.translate((size.x - scale * width) / 2, (size.y - scale * height) / 2);
      this.#canvas.scale(scale, scale);
    }
    this.#canvas.translate(-left, -top);
    if (isWhole) Object.assign(this.#size, { x: width, y: height });
  }

  #paintLabel(box: Style) {
    const { lines, style } = this.#label ?? { lines: [], style: {} };
    this.#label = undefined;
    const [x = 0, y = 0, width = 0, height = 0] = [box.x, box.y, box.width, box.height].map((length) =>
      lengthOf(length, 16, this.#size.x),
    );
    applyFont(this.#canvas, style);
    const shown = lines.flatMap((line) => this.#wrap(line.trim(), width * TOLERANCE)).filter(Boolean);
    const lineHeight = LINE_HEIGHT * Number(style['font-size']);
    const share = ANCHORS[style['text-align'] ?? ''] ?? 0;
    for (const [at, text] of shown.entries()) {
      this.#pen.x = x + share * width;
      this.#pen.y = y + height / 2 + (at + 0.5 - shown.length / 2) * lineHeight;
      const look = {
        fill: style.color ?? 'black',
        'text-anchor': style['text-align'] ?? '',
        'dominant-baseline': 'middle',
      };
      this.#line = [{ text, style: { ...style, ...look, textLength: String(width) }, dx: 0, dy: 0 }];
      this.#paintLine();
    }
  }

  #wrap(text: string, width: number) {
    const lines = [''];
    for (const word of text.split(' ')) {
      const longer = `${lines.at(-1)} ${word}`.trim();
      if (this.#canvas.measureText(longer).width <= width) lines[lines.length - 1] = longer;
      else lines.push(word);
    }
    return lines;
  }

  #paintLine() {
    const runs = this.#line.map((run) => ({ ...run, width: widthOf(this.#canvas, run) }));
    this.#line = [];
    const length = runs.reduce((sum, { width, dx }) => sum + width + dx, 0);
    const share = ANCHORS[runs[0]?.style['text-anchor'] ?? ''] ?? 0;
    this.#pen.x -= share * length;
    for (const run of runs) {
      this.#pen.x += run.dx;
      this.#pen.y += run.dy;
      paint(this.#canvas, run, { ...this.#pen, width: run.width });
      this.#pen.x += run.width;
    }
  }
}
