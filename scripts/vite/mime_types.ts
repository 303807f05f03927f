import { createRequire } from 'node:module';
import type { Plugin } from 'vite';

const MODULE = 'virtual:mime-types';
/** Where a type comes from, the least reliable source first. */
const SOURCES = ['nginx', 'apache', undefined, 'iana'];
const PLAYABLE = ['audio', 'video'];

type Database = Record<string, { source?: string; extensions?: string[] }>;

/**
 * Gives the app the list of MIME types as a text, a seventh of the database: one type a line with its extensions, the
 * preferred one first. "-" stands before an extension that belongs to another type.
 */
export function mimeTypes(): Plugin {
  return {
    name: 'mime-types',
    resolveId: (id) => (id === MODULE ? `\0${MODULE}` : undefined),
    load: (id) => (id === `\0${MODULE}` ? `export default ${JSON.stringify(writeTable())}` : undefined),
  };
}

function writeTable() {
  const database: Database = createRequire(import.meta.url)('mime-db');
  const owners = findOwners(database);
  const lines = Object.entries(database).map(([type, { extensions = [] }]) => {
    return [type, ...extensions.map((extension) => (owners.get(extension) === type ? extension : `-${extension}`))];
  });
  return lines
    .filter(({ length }) => length > 1)
    .map((words) => words.join(' '))
    .join('\n');
}

/** The type of a file with an extension, out of all types that name the extension. */
function findOwners(database: Database) {
  const owners = new Map<string, string>();
  for (const [type, { extensions = [], source }] of Object.entries(database)) {
    for (const extension of extensions) {
      const owner = owners.get(extension);
      if (!owner || worth(type, source) > worth(owner, database[owner]?.source)) owners.set(extension, type);
    }
  }
  return owners;
}

/**
 * How well a type fits its extensions. The better source counts, and among equals what can be played: else "mp4" would
 * be no video.
 */
function worth(type: string, source?: string) {
  if (type === 'application/octet-stream') return -1;
  const [kind = ''] = type.split('/');
  return SOURCES.indexOf(source) * 10 + PLAYABLE.indexOf(kind) + 1;
}
