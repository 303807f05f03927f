import { readFile } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';

export type ManagedConfig = Record<string, string>;

export interface ManagedOptions {
  /** A JSON file with what the host's owner settles for all its users. */
  file?: string;
  /** The values for keys that the file doesn't have. */
  defaults?: ManagedConfig;
}

/** Reads the file each time, so a change needs no restart. While it can't be read, the app keeps what it knows. */
export async function sendManaged(response: ServerResponse, { file, defaults = {} }: ManagedOptions) {
  try {
    const settled = file ? asTexts(JSON.parse(await readFile(file, 'utf8'))) : {};
    const headers = { 'content-type': 'application/json', 'cache-control': 'no-store' };
    response.writeHead(200, headers).end(JSON.stringify({ ...defaults, ...settled }));
  } catch (error) {
    console.error('The managed configuration is unreadable:', error instanceof Error ? error.message : error);
    response.writeHead(500).end();
  }
}

/** Makes every value a text, since the file may say true for "true". */
function asTexts(settled: unknown): ManagedConfig {
  if (typeof settled !== 'object' || settled === null || Array.isArray(settled)) throw new Error('not a JSON object');
  return Object.fromEntries(Object.entries(settled).map(([key, value]) => [key, String(value)]));
}
