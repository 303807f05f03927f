import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Plugin } from 'vite';
import { limitWasm } from './limited_wasm.ts';

const MODULE = /resvg-wasm.index_bg\.wasm\?url$/;
const FILE = 'build/resvg/resvg.wasm';

/** Ordinary drawings need a tenth. A computer takes some five seconds for so many, and 256 MB. */
const LIMITS = { rounds: 2 ** 29, memory: 4096 };

/** Gives the app a `resvg` that can't run on and on, whatever it has to draw. */
export function limitedResvg(): Plugin {
  let root = '';
  return {
    name: 'limited-resvg',
    enforce: 'pre',
    configResolved(config) {
      root = config.root;
    },
    load(id) {
      if (!MODULE.test(id)) return undefined;
      const file = join(root, FILE);
      mkdirSync(dirname(file), { recursive: true });
      writeFileSync(file, limitWasm(readFileSync(id.replace('?url', '')), LIMITS));
      return `export { default } from ${JSON.stringify(`${file}?url`)}`;
    },
  };
}
