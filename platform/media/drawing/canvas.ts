import { withoutTowers } from '@platform/react_native/traps';
import { isPlain, lengthOf, MOST_LETTERS, type Style } from './style_sheet';

export type Canvas = OffscreenCanvasRenderingContext2D;

export interface Words {
  text: string;
  style: Style;
}

interface Place {
  x: number;
  y: number;
  width: number;
  gradient: CanvasGradient | undefined;
}

const BASELINES: Record<string, CanvasTextBaseline> = {
  middle: 'middle',
  hanging: 'hanging',
  'text-before-edge': 'top',
  'text-after-edge': 'bottom',
};

/** How far a raised or lowered text stands below its line, in parts of its size. */
const SHIFTS: Record<string, number> = { super: -0.5, sub: 0.3 };
/** Where the line of a text stands, likewise. */
const LINES: Record<string, number> = { underline: 0.1, 'line-through': -0.3 };

/** In points of the picture, which has 4096 at most. The browser may need gigabytes for huge letters. */
const WIDEST_TEXT = 40_000;

export function transform(canvas: Canvas, written = '') {
  for (const [, kind, values = ''] of written.matchAll(/(\w+)\s*\(([^)]*)\)/g)) {
    const [a = 0, b, c = 0, d = 0, e = 0, f = 0] = values
      .trim()
      .split(/[\s,]+/)
      .map(Number.parseFloat);
    if (kind === 'translate') canvas.translate(a, b ?? 0);
    if (kind === 'scale') canvas.scale(a, b ?? a);
    if (kind === 'matrix') canvas.transform(a, b ?? 0, c, d, e, f);
    if (kind === 'rotate') {
      canvas.translate(b ?? 0, c);
      canvas.rotate((a * Math.PI) / 180);
      canvas.translate(-(b ?? 0), -c);
    }
  }
}

export function applyFont(canvas: Canvas, style: Style) {
  const { 'font-style': slope = '', 'font-weight': weight = '', 'font-family': family = 'serif' } = style;
  const size = Number(style['font-size']);
  const font = `${slope} ${weight} ${size}px ${family}`;
  canvas.font = `${size}px serif`; // if the other can't be read
  if (isPlain(font)) canvas.font = font;
  canvas.letterSpacing = `${lengthOf(style['letter-spacing'], size, 0)}px`;
}

export function widthOf(canvas: Canvas, { text, style }: Words) {
  applyFont(canvas, style);
  return Math.min(canvas.measureText(text).width, lengthOf(style.textLength, 0, 0) || Number.POSITIVE_INFINITY);
}

export function paint(canvas: Canvas, { text, style }: Words, { x, y, width, gradient }: Place) {
  // The browser collects what it is to paint, and can't be ended while it does. So this lets it paint what came before.
  canvas.getImageData(0, 0, 1, 1);
  const size = Number(style['font-size']);
  const { a, b, c, d } = canvas.getTransform();
  const widest = text.length * size * Math.max(Math.hypot(a, b), Math.hypot(c, d));
  if (!(widest <= WIDEST_TEXT) || /hidden|collapse/.test(style.visibility ?? '')) return;
  applyFont(canvas, style);
  canvas.textAlign = 'left';
  const baseline = style['alignment-baseline'] ?? style['dominant-baseline'] ?? '';
  canvas.textBaseline = BASELINES[baseline] ?? 'alphabetic';
  canvas.save();
  const { fontBoundingBoxAscent: above, fontBoundingBoxDescent: below } = canvas.measureText(text);
  if (baseline === 'central') canvas.translate(0, (above - below) / 2);
  canvas.translate(0, (SHIFTS[style['baseline-shift'] ?? ''] ?? 0) * size);
  canvas.globalAlpha *= lengthOf(style['fill-opacity'] ?? '1', 0, 1);
  const fill = (style.fill === 'currentColor' ? style.color : style.fill) ?? 'black';
  setFill(canvas, gradient ?? fill);
  canvas.strokeStyle = style.stroke ?? 'none';
  canvas.lineWidth = Math.min(lengthOf(style['stroke-width'] ?? '1', size, 0), size);
  const hasLine = Boolean(style.stroke) && style.stroke !== 'none';
  const isLineBehind = style['paint-order']?.startsWith('stroke');
  if (hasLine && isLineBehind) canvas.strokeText(text, x, y, width);
  if (style.fill !== 'none') canvas.fillText(text, x, y, width);
  if (hasLine && !isLineBehind) canvas.strokeText(text, x, y, width);
  const line = LINES[/underline|line-through/.exec(style['text-decoration'] ?? '')?.[0] ?? ''];
  if (line) canvas.fillRect(x, y + line * size, width, size / 15);
  canvas.restore();
}

/** A colour within thousands of others would crash the browser. One that can't be read becomes the other. */
export function setFill(canvas: Canvas, color: string | CanvasGradient, otherwise = 'black') {
  canvas.fillStyle = otherwise;
  if (typeof color !== 'string' || isPlain(color)) canvas.fillStyle = color;
}

/** Leaves out what nobody could read. */
export const legible = (text: string) => withoutTowers(text.slice(0, MOST_LETTERS));
