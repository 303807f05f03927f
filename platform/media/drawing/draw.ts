/**
 * A drawing (SVG) of 1500 characters can hold ten million shapes, and would block the page for as long as it shows them.
 * So drawings of others are made into pictures by a worker, which can be ended.
 */
import { Turns } from '@platform/http/turns';
import { MOST_SMOOTH_POINTS, pointsIn } from '@platform/media/picture_size';
import resvgAddress from '@resvg/resvg-wasm/index_bg.wasm?url';
import type { Task } from './drawing.worker';

/** How long a drawing may take. */
const PATIENCE_MS = 5000;

/** With two, an ordinary drawing needn't wait for one that takes too long. */
const turns = new Turns(() => 2);
const { signal } = new AbortController();
let resvg: Promise<WebAssembly.Module> | undefined;

/** Gives the picture that stands in a `data:` address as the page may show it, or nothing if that would block it. */
export async function drawAddress(address: string): Promise<string | undefined> {
  const [, type = '', isBase64, data = ''] = /^data:([^,]*?)(;\s*base64\s*)?,([^#]*)/i.exec(address) ?? [];
  const text = decodeURIComponent(data);
  const file = isBase64 ? Uint8Array.from(atob(text), (byte) => byte.charCodeAt(0)) : new TextEncoder().encode(text);
  if (!/svg|multipart/i.test(type)) return pointsIn(file) <= MOST_SMOOTH_POINTS ? address : undefined;
  const drawing = await draw(file.buffer);
  return drawing && `data:image/svg+xml,${encodeURIComponent(drawing)}`;
}

/** Gives a drawing that holds nothing but a picture of the given one, or nothing if that takes too long or can't be read. */
export const draw = (file: ArrayBuffer) =>
  turns.run(signal, async () => {
    resvg ??= loadResvg().catch((error) => {
      resvg = undefined; // the next drawing tries again
      throw error;
    });
    const module = await resvg;
    const worker = new Worker(new URL('./drawing.worker.ts', import.meta.url), { type: 'module' });
    const drawing = await new Promise<string | undefined>((resolve) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = () => resolve(undefined);
      worker.postMessage({ module, file } satisfies Task, [file]);
      setTimeout(resolve, PATIENCE_MS);
    });
    worker.terminate();
    return drawing;
  });

async function loadResvg() {
  const answer = await fetch(resvgAddress);
  return WebAssembly.compile(limitMemory(new Uint8Array(await answer.arrayBuffer())));
}

/** Lets a WebAssembly module have 256 MB at most. By itself it takes up to 4 GB, and a phone's browser ends the app. */
function limitMemory(module: Uint8Array<ArrayBuffer>) {
  const [MEMORY, HEADER, MOST_PAGES] = [5, 8, [0x80, 0x20]]; // 4096 pages of 64 kB
  let at = HEADER;
  while (at < module.length && module[at] !== MEMORY) {
    // Each section begins with its kind and its length, which has seven bits in each byte.
    let [length, shift, byte] = [0, 0, 0];
    do {
      byte = module[++at] ?? 0;
      length += (byte & 127) << shift;
      shift += 7;
    } while (byte & 128);
    at += length + 1;
  }
  const [, , memories = 0, , firstPages = 0] = module.subarray(at);
  const section = [MEMORY, 3 + MOST_PAGES.length, memories, 1, firstPages, ...MOST_PAGES];
  const limited = new Uint8Array(module.length + MOST_PAGES.length);
  limited.set(module.subarray(0, at));
  limited.set(section, at);
  limited.set(module.subarray(at + 5), at + section.length);
  return limited;
}
