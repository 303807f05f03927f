import { withoutTowers } from '@platform/react_native/traps';
import { lengthOf, type Style } from './style_sheet';

export type Canvas = OffscreenCanvasRenderingContext2D;

export interface Words {
  text: string;
  style: Style;
}

interface Place {
  x: number;
  y: number;
  width: number;
}

/** How long a text or a list of fonts may be. A worker can't be ended while the browser is busy with it. */
const MOST_LETTERS = 300;

const BASELINES: Record<string, CanvasTextBaseline> = {
  middle: 'middle',
  central: 'middle',
  hanging: 'hanging',
  'text-before-edge': 'top',
  'text-after-edge': 'bottom',
};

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
  const font = `${style['font-size']}px ${style['font-family']?.slice(0, MOST_LETTERS) ?? 'serif'}`;
  canvas.font = `${style['font-size']}px serif`; // if the other can't be read
  canvas.font = `${style['font-style'] ?? ''} ${style['font-weight'] ?? ''} ${font}`;
  canvas.letterSpacing = `${lengthOf(style['letter-spacing'], Number(style['font-size']), 0)}px`;
}

export function widthOf(canvas: Canvas, { text, style }: Words) {
  applyFont(canvas, style);
  return Math.min(canvas.measureText(text).width, lengthOf(style.textLength, 0, 0) || Number.POSITIVE_INFINITY);
}

export function paint(canvas: Canvas, { text, style }: Words, { x, y, width }: Place) {
  if (/hidden|collapse/.test(style.visibility ?? '')) return;
  applyFont(canvas, style);
  canvas.textBaseline = BASELINES[style['dominant-baseline'] ?? ''] ?? 'alphabetic';
  canvas.save();
  canvas.globalAlpha *= Number(style['fill-opacity'] ?? 1);
  canvas.fillStyle = 'black'; // if the other can't be read
  canvas.fillStyle = (style.fill === 'currentColor' ? style.color : style.fill) ?? 'black';
  canvas.strokeStyle = style.stroke ?? 'none';
  canvas.lineWidth = lengthOf(style['stroke-width'] ?? '1', Number(style['font-size']), 0);
  const hasLine = Boolean(style.stroke) && style.stroke !== 'none';
  if (hasLine) canvas.strokeText(text, x, y, width);
  if (style.fill !== 'none') canvas.fillText(text, x, y, width);
  canvas.restore();
  canvas.getImageData(0, 0, 1, 1); // or the browser would paint all texts in one go, during which it can't be ended
}

/** Leaves out what nobody could read. */
export const legible = (text: string) => withoutTowers(text.slice(0, MOST_LETTERS));
