/*
 * Builds a ZIP archive in memory. One pass over the texts makes each entry and its record in the
 * directory, while offset counts the bytes laid out so far. The entries, the directory and the
 * closing record are then joined in that order, which the stored offsets depend on.
 */
import { checksum } from './checksum';

const VERSION = 20;
const FIRST_DAY = 0x21; // 1 January 1980

/** An archive of these texts, by their paths. Nothing is compressed. */
export function zip(texts: Record<string, string>) {
  const entries: Buffer[] = [];
  const directory: Buffer[] = [];
  let offset = 0;
  for (const [path, text] of Object.entries(texts)) {
    const [name, content] = [Buffer.from(path), Buffer.from(text)];
    // The entry and its directory record share these fields. Size stands twice, packed and
    // unpacked, and is the same because nothing is compressed.
    const about = [
      shorts(VERSION, 0, 0, 0, FIRST_DAY),
      longs(checksum(content), content.length, content.length),
      shorts(name.length, 0),
    ];
    const entry = Buffer.concat([longs(0x04034b50), ...about, name, content]);
    entries.push(entry);
    // Must run before offset grows, so that the record points at the start of its own entry: 0 for
    // the first.
    directory.push(longs(0x02014b50), shorts(VERSION), ...about, shorts(0, 0, 0), longs(0, offset), name);
    offset += entry.length;
  }
  const listing = Buffer.concat(directory);
  const end = [
    longs(0x06054b50),
    shorts(0, 0, entries.length, entries.length),
    longs(listing.length, offset),
    shorts(0),
  ];
  return Buffer.concat([...entries, listing, ...end]);
}

const shorts = (...values: number[]) => littleEndian(values, 2);
const longs = (...values: number[]) => littleEndian(values, 4);

function littleEndian(values: number[], width: number) {
  const bytes = Buffer.alloc(values.length * width);
  for (const [at, value] of values.entries()) bytes.writeUIntLE(value, at * width, width);
  return bytes;
}
