import { initWasm, Resvg } from '@resvg/resvg-wasm';
import { outlineOf } from './outline';
import { plainStyles } from './plain_styles';
import { TextPainter } from './text_painter';

export interface Task {
  module: WebAssembly.Module;
  file: ArrayBuffer;
}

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
    self.postMessage(await draw(plainStyles(decode(file))));
  } catch {
    self.postMessage(undefined);
  }
};

async function draw(drawing: string) {
  const outline = outlineOf(drawing);
  const frame = new Resvg(outline.beginning);
  // `Resvg` takes 100 for a side that isn't told: the drawing is then as large as what it shows.
  const zoom = zoomFor([frame.width, frame.height].includes(100) ? new Resvg(drawing) : frame);
  const shapes = new Resvg(drawing, { font: { fontBuffers: [] }, fitTo: { mode: 'zoom', value: zoom } });
  const { width, height } = shapes;
  const picture = shapes.render();
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('No canvas');
  const points = withPlainColors(picture.pixels as Uint8Array<ArrayBuffer>);
  context.putImageData(new ImageData(points, picture.width, picture.height), 0, 0);
  context.scale(zoom, zoom);
  const { hasPainted } = new TextPainter(context, drawing, { ...outline, width, height });
  if (!hasPainted && !points.some(Boolean)) throw new Error('Nothing can be seen');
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
  context.resetTransform();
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
