import font from '@fontsource/open-sans/files/open-sans-latin-400-normal.woff2?inline';
import { initWasm, Resvg } from '@resvg/resvg-wasm';
import program from '@resvg/resvg-wasm/index_bg.wasm?url&inline';

const decode = (address: string) => Buffer.from(address.slice(address.indexOf(',') + 1), 'base64');

const painted = new Map<string, Buffer>();
let start: Promise<void> | undefined;

/** Makes a PNG of a drawing when it is first needed, and keeps it. */
export async function paint(svg: string): Promise<Buffer> {
  start ??= initWasm(decode(program));
  await start;
  const options = { font: { fontBuffers: [decode(font)], sansSerifFamily: 'Open Sans' } };
  const picture = painted.get(svg) ?? Buffer.from(new Resvg(svg, options).render().asPng());
  painted.set(svg, picture);
  return picture;
}
