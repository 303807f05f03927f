import { type Canvas, setFill } from './canvas';
import type { Outline } from './outline';

/** The gradients of a drawing (SVG), as its texts show them: from left to right, in equal steps. */
export class Gradients {
  readonly #canvas: Canvas;
  readonly #known: Map<string | undefined, Outline['gradients'][number]>;

  constructor(canvas: Canvas, { gradients }: Outline) {
    this.#canvas = canvas;
    this.#known = new Map(gradients.map((gradient) => [gradient.id, gradient]));
  }

  /** Gives the gradient that a text's `fill` names, if it does, as wide as the text. */
  find(fill = '', { x, width }: { x: number; width: number }) {
    const [, id] = /^url\(#([^)]+)\)/.exec(fill) ?? [];
    const colors = id ? this.#colorsOf(id) : [];
    if (!colors.length) return undefined;
    const gradient = this.#canvas.createLinearGradient(x, 0, x + width, 0);
    for (const [at, color] of colors.entries()) {
      setFill(this.#canvas, color); // a gradient itself refuses what it can't read
      gradient.addColorStop(at / Math.max(1, colors.length - 1), String(this.#canvas.fillStyle));
    }
    return gradient;
  }

  #colorsOf(id: string, depth = 0): string[] {
    const { colors = [], other } = this.#known.get(id) ?? {};
    return colors.length || !other || depth > 5 ? colors : this.#colorsOf(other, depth + 1);
  }
}
