/**
 * A name or an id as one part of a path. What is legal there stays as it is; the rest is encoded, blanks too, since
 * addresses lose them at their end. Names come from posts, links and typing: none may lead to another route.
 */
export function segment(name: string) {
  if (name === '.' || name === '..') throw new Error(`"${name}" names nothing`);
  return name.replace(/[/\\?#% \p{Cc}]/gu, (character) => encodeURIComponent(character));
}

/** A value for a query that is written by hand. */
export const queryValue = (value: string) =>
  value.replace(/[&#%+ \p{Cc}]/gu, (character) => encodeURIComponent(character));
