import { initWasm, Resvg } from '@resvg/resvg-wasm';
import { fontsFor } from './fonts';
import { plainStyles } from './plain_styles';
import { plainTexts } from './texts';

export interface Task {
  module: WebAssembly.Module;
  file: ArrayBuffer;
}

/** What the worker does now: first it loads fonts. `rare` are those that few drawings need. */
export interface Step {
  step: 'loading' | 'drawing';
  rare?: string[];
}

/** The worker tells each step, and at last what it has drawn. */
export type Answer = Step | { drawn?: string };

declare const FileReaderSync: new () => { readAsDataURL(file: Blob): string };

/** A page stands still while it reads a longer picture. */
const MOST_BYTES = 500_000;
/** The picture's longer side has twice the points of the drawing's, within these bounds; or as many, in a large drawing. */
const SHORTEST_SIDE = 800;
const LONGEST_SIDE = 2048;
const LONGEST_OF_ALL = 4096;

self.onmessage = async ({ data: { module, file } }: MessageEvent<Task>) => {
  try {
    await initWasm(module);
    self.postMessage({ drawn: await draw(plainStyles(decode(file))) } satisfies Answer);
  } catch {
    self.postMessage({} satisfies Answer);
  }
};

async function draw(written: string) {
  const { drawing, texts } = plainTexts(written);
  const font = await fontsFor(drawing, texts, (step) => self.postMessage(step satisfies Answer));
  const measured = new Resvg(drawing);
  const zoom = zoomFor(measured);
  measured.free();
  const whole = new Resvg(drawing, { font, fitTo: { mode: 'zoom', value: zoom } });
  const { width, height } = whole;
  const picture = whole.render();
  const points = withPlainColors(picture.pixels as Uint8Array<ArrayBuffer>);
  if (!points.some(Boolean)) throw new Error('Nothing can be seen');
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('No canvas');
  context.putImageData(new ImageData(points, picture.width, picture.height), 0, 0);
  const address = new FileReaderSync().readAsDataURL(await pack(canvas, context));
  const size = `width="${width}" height="${height}"`;
  return `<svg xmlns="http://www.w3.org/2000/svg" ${size}><image ${size} href="${address}"/></svg>`;
}

/** `Resvg` gives transparent colours as dark as they are on black. */
function withPlainColors({ buffer }: Uint8Array<ArrayBuffer>) {
  const points = new Uint8ClampedArray(buffer);
  for (let at = 3; at < points.length; at += 4) {
    const alpha = points[at] ?? 0;
    if (alpha === 0 || alpha === 255) continue;
    for (let color = at - 3; color < at; color++) points[color] = ((points[color] ?? 0) * 255) / alpha;
  }
  return points;
}

/** Photos become a JPEG, which is shorter. */
async function pack(canvas: OffscreenCanvas, context: OffscreenCanvasRenderingContext2D) {
  const png = await canvas.convertToBlob();
  if (png.size < MOST_BYTES) return png;
  context.globalCompositeOperation = 'destination-over';
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  for (const quality of [0.8, 0.5]) {
    const photo = await canvas.convertToBlob({ type: 'image/jpeg', quality });
    if (photo.size < 4 * MOST_BYTES) return photo;
  }
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.2 });
}

function zoomFor({ width, height }: { width: number; height: number }) {
  const longest = Math.max(width, height);
  const points = Math.min(Math.max(2 * longest, SHORTEST_SIDE), LONGEST_SIDE);
  return Math.min(Math.max(points, longest), LONGEST_OF_ALL) / longest;
}

/** A file names its encoding at its beginning, unless it is UTF-8. */
function decode(file: ArrayBuffer) {
  const start = new TextDecoder('latin1').decode(file.slice(0, 200));
  const named = /^<\?xml[^>]+encoding=["']([\w-]+)/.exec(start)?.[1];
  const encoding = start.startsWith('ÿþ') ? 'utf-16le' : start.startsWith('þÿ') ? 'utf-16be' : named;
  return new TextDecoder(encoding).decode(file);
}
