import table from 'virtual:mime-types';

/** The MIME type of a file name or of a bare extension. */
export const lookupType = (name: string) => tables().types.get(name.slice(name.lastIndexOf('.') + 1).toLowerCase());

/** The extensions of a MIME type, the preferred one first. */
export const extensionsOf = (type: string): readonly string[] => tables().extensions.get(type) ?? [];

let known: ReturnType<typeof readTable> | undefined;

function tables() {
  known ??= readTable();
  return known;
}

function readTable() {
  const types = new Map<string, string>();
  const extensions = new Map<string, string[]>();
  for (const line of table.split('\n')) {
    const [type = '', ...words] = line.split(' ');
    for (const word of words) if (!word.startsWith('-')) types.set(word, type);
    const all = words.map((word) => word.replace(/^-/, ''));
    extensions.set(type, all);
  }
  return { types, extensions };
}
