import { readFileSync } from 'node:fs';
import type { ServerResponse } from 'node:http';
import { report } from './report';

export type ManagedConfig = Record<string, string>;

export interface ManagedOptions {
  /** A JSON file with what the host's owner settles for all its users. */
  file?: string;
  /** The values for keys that the file doesn't have. */
  defaults?: ManagedConfig;
}

/** Tells the app that the answer is the host's, and not that of a gateway in front of it. */
const MARK = { 'managed-settings': 'host' };

const SWITCH = /^(true|false)$/;
const MILLISECONDS = /^\d+$/;
const TEXT = /^/;

/** All that the app reads, and what each may be. */
const KEYS = new Map([
  ['serverUrl', TEXT],
  ['serverName', TEXT],
  ['allowOtherServers', SWITCH],
  ['username', TEXT],
  ['vendor', TEXT],
  ['inAppPinCode', SWITCH],
  ['blurApplicationScreen', SWITCH],
  ['copyAndPasteProtection', SWITCH],
  ['timeout', MILLISECONDS],
  ['timeoutVPN', MILLISECONDS],
  ['useVPN', SWITCH],
]);

/** Gives the app what the host's owner has settled. Throws at the start when the file is wrong. */
export class Managed {
  readonly #file?: string;
  readonly #defaults: ManagedConfig;
  #settled: ManagedConfig;

  constructor({ file, defaults = {} }: ManagedOptions) {
    this.#file = file;
    this.#defaults = defaults;
    this.#settled = file ? readSettled(file) : {};
  }

  /** The server that is proposed, as people may type it. */
  get serverUrl(): string | undefined {
    return this.#settled.serverUrl ?? this.#defaults.serverUrl;
  }

  /** Reads the file each time, so a change needs no restart. While it is wrong, what it said before holds. */
  send(response: ServerResponse) {
    try {
      if (this.#file) this.#settled = readSettled(this.#file);
    } catch (error) {
      report('The last good settings hold', error);
    }
    const headers = { ...MARK, 'content-type': 'application/json', 'cache-control': 'no-store' };
    response.writeHead(200, headers).end(JSON.stringify({ ...this.#defaults, ...this.#settled }));
  }
}

function readSettled(file: string): ManagedConfig {
  try {
    return asTexts(JSON.parse(readFileSync(file, 'utf8')));
  } catch (error) {
    throw new Error(`MANAGED=${file}: ${error instanceof Error ? error.message : error}`);
  }
}

/** Makes every value a text, since the file may say true for "true". A misspelt lock would be none, so it is refused. */
function asTexts(settled: unknown): ManagedConfig {
  if (typeof settled !== 'object' || settled === null || Array.isArray(settled)) throw new Error('not a JSON object');
  const texts = Object.entries(settled).map(([key, value]) => [key, String(value)] as const);
  for (const [key, value] of texts) {
    if (!KEYS.get(key)?.test(value))
      throw new Error(KEYS.has(key) ? `"${key}" can't be "${value}"` : `no key "${key}"`);
  }
  return Object.fromEntries(texts);
}
