/**
 * Encodes a name or id as one segment of a path, so that it can't lead to another route: names come from posts, links
 * and typing. Blanks are encoded too, since URL parsers cut them off at the end.
 */
export function segment(name: string) {
  if (name === '.' || name === '..') throw new Error(`"${name}" names nothing`);
  return name.replace(/[/\\?#% \p{Cc}]/gu, (character) => encodeURIComponent(character));
}

/** Encodes a value for a query string that is written by hand. */
export const queryValue = (value: string) =>
  value.replace(/[&#%+ \p{Cc}]/gu, (character) => encodeURIComponent(character));
