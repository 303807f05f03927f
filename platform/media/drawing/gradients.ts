import type { Canvas } from './canvas';

const GRADIENTS = /<\w+Gradient\s([^>]*?)(?:\/>|>(.*?)<\/\w+Gradient>)/gs;
const STOPS = /stop-color(?:="|:)\s*([^;"]+)/g;

/** The gradients of a drawing (SVG), as its texts show them: from left to right, in equal steps. */
export class Gradients {
  readonly #canvas: Canvas;
  readonly #written: Map<string, string>;

  constructor(canvas: Canvas, drawing: string) {
    this.#canvas = canvas;
    const found = Array.from(drawing.matchAll(GRADIENTS), ([, attributes = '', stops = '']) => {
      const [, id = ''] = /\bid="([^"]+)/.exec(attributes) ?? [];
      return [id, attributes + stops] as const;
    });
    this.#written = new Map(found);
  }

  /** Gives the gradient that a text's `fill` names, if it does, as wide as the text. */
  find(fill = '', { x, width }: { x: number; width: number }) {
    const colors = this.#colorsOf(fill);
    if (!colors.length) return undefined;
    const gradient = this.#canvas.createLinearGradient(x, 0, x + width, 0);
    for (const [at, color] of colors.entries()) {
      this.#canvas.fillStyle = color; // a gradient itself refuses what it can't read
      gradient.addColorStop(at / Math.max(1, colors.length - 1), this.#canvas.fillStyle);
    }
    return gradient;
  }

  /** A gradient may take its colours from another one. */
  #colorsOf(reference: string, depth = 0): string[] {
    const [, id = ''] = /#([^")]+)/.exec(reference) ?? [];
    const written = this.#written.get(id) ?? '';
    const colors = Array.from(written.matchAll(STOPS), ([, color = '']) => color);
    const [other] = /href="[^"]+"/.exec(written) ?? [];
    return colors.length || !other || depth > 5 ? colors : this.#colorsOf(other, depth + 1);
  }
}
