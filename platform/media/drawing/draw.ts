/**
 * A drawing (SVG) of 1500 characters can hold ten million shapes, and would block the page for as long as it shows them.
 * So drawings of others are made into pictures by a worker, which can be ended.
 */
import { MOST_SMOOTH_POINTS, pointsIn } from '@platform/media/picture_size';
import resvgAddress from '@resvg/resvg-wasm/index_bg.wasm?url';
import type { Answer, Task } from './drawing.worker';

/** Longer files would take more memory than a phone has to spare. */
const MOST_BYTES = 10_000_000;
/** How long a drawing may take, and wait for others before; and loading what it needs, whose answer may never come. */
const PATIENCE_MS = { drawing: 5000, waiting: 55_000, loading: 120_000 };
/** When a drawing that took too long may be tried again: a list asks for it anew whenever it scrolls. */
const PAUSE_MS = 60_000;

const MOST_AT_ONCE = 2;
let busy = 0;
const waiting: (() => void)[] = [];
let resvg: Promise<WebAssembly.Module> | undefined;

/** Some fonts are so long that other drawings would wait for minutes, so they are loaded before a drawing has its turn. */
class LateFonts extends Error {
  constructor(readonly fonts: string[]) {
    super('Fonts have to be loaded first');
  }
}
const loadingFonts = new Map<string, Promise<unknown>>();
const loadedFonts = new Set<string>();

/** What was drawn last, since a list asks for the same pictures again and again while it scrolls or one types. */
const known = new Map<string, Promise<string | undefined>>();
const MOST_KNOWN = 200;
const MOST_LETTERS = 200_000;

function remember(key: string, draw: () => Promise<string | undefined>) {
  const drawn = known.get(key) ?? draw();
  known.delete(key);
  known.set(key, drawn);
  const forget = () => known.delete(key);
  drawn.then((picture) => {
    if (!picture) setTimeout(forget, PAUSE_MS);
    else if (picture.length > MOST_LETTERS) forget();
  }, forget);
  for (const oldest of known.keys()) if (known.size > MOST_KNOWN) known.delete(oldest);
  return drawn;
}

/** Gives the picture that stands in a `data:` address as the page may show it, or nothing if that would block it. */
export const drawAddress = (address: string) => remember(address, () => drawIn(address));

async function drawIn(address: string) {
  const [, isBase64, data = ''] = /^data:[^,]*?(;\s*base64\s*)?,([^#]*)/i.exec(address) ?? [];
  const text = decodeURIComponent(data.replace(/%(?![\da-f]{2})/gi, '%25')); // some leave such signs as they are
  const file = isBase64 ? Uint8Array.from(atob(text), (byte) => byte.charCodeAt(0)) : new TextEncoder().encode(text);
  const points = pointsIn(file); // the stated type may be wrong
  if (points) return points <= MOST_SMOOTH_POINTS ? address : undefined;
  const drawing = await draw(file.buffer);
  return drawing && `data:image/svg+xml,${encodeURIComponent(drawing)}`;
}

/** Gives a drawing that holds nothing but a picture of the given one, or nothing if that takes too long or can't be read. */
export async function draw(file: ArrayBuffer): Promise<string | undefined> {
  if (file.byteLength > MOST_BYTES) return undefined;
  const hash = new Uint8Array(await crypto.subtle.digest('SHA-256', file));
  const drawOnce = () => remember(hash.join(), () => drawNow(file));
  try {
    return await (known.has(hash.join()) ? drawOnce() : inTurn(drawOnce));
  } catch (error) {
    if (!(error instanceof LateFonts)) throw error;
    await Promise.all(error.fonts.map(loadFont));
    return draw(file);
  }
}

/** Leaves the font in the browser's cache, from where workers get it. */
function loadFont(font: string) {
  const load = async () => {
    const answer = await fetch(font, { signal: AbortSignal.timeout(PATIENCE_MS.loading) });
    await answer.arrayBuffer();
    if (!answer.ok) throw new Error(`${font} can't be loaded`);
    loadedFonts.add(font);
  };
  const loading = loadingFonts.get(font) ?? load().finally(() => loadingFonts.delete(font));
  loadingFonts.set(font, loading);
  return loading;
}

async function inTurn(drawOnce: () => Promise<string | undefined>) {
  const start = performance.now();
  if (busy < MOST_AT_ONCE) busy++;
  else await new Promise<void>((resolve) => waiting.push(resolve));
  try {
    if (performance.now() - start > PATIENCE_MS.waiting) throw new Error('Others took too long');
    return await drawOnce();
  } finally {
    const next = waiting.pop(); // the last one: a channel that has been left may have hundreds that take their time
    if (next) next();
    else busy--;
  }
}

async function drawNow(file: ArrayBuffer) {
  resvg ??= WebAssembly.compileStreaming(
    fetch(resvgAddress, { signal: AbortSignal.timeout(PATIENCE_MS.loading) }),
  ).catch((error) => {
    resvg = undefined; // the next drawing tries again
    throw error;
  });
  const module = await resvg;
  const worker = new Worker(new URL('./drawing.worker.ts', import.meta.url), { type: 'module' });
  return new Promise<string | undefined>((resolve, reject) => {
    let step: keyof typeof PATIENCE_MS = 'drawing';
    let timer = setTimeout(resolve, PATIENCE_MS.drawing);
    worker.onmessage = ({ data }: MessageEvent<Answer>) => {
      clearTimeout(timer);
      if ('step' in data) {
        step = data.step;
        timer = setTimeout(resolve, PATIENCE_MS[step]);
        const late = data.rare?.filter((font) => !loadedFonts.has(font)) ?? [];
        if (late.length) reject(new LateFonts(late));
      } else if (step === 'loading')
        reject(new Error("The fonts can't be loaded")); // they may be when it is asked again
      else resolve(data.drawn);
    };
    worker.onerror = reject; // its code can't be loaded
    worker.postMessage({ module, file } satisfies Task);
  }).finally(() => worker.terminate());
}
