let segmenter: Intl.Segmenter | undefined;

/** Characters as people count them: an emoji of a family is one, and so is a Hindi syllable. */
const charactersOf = (text: string) => {
  segmenter ??= new Intl.Segmenter();
  return segmenter.segment(text);
};

/** The first characters of a name. */
export function firstCharacters(name: string, count: number): string {
  if (/^[ -~]*$/.test(name)) return name.slice(0, count); // saves a start the time that the first segmenter takes
  return Array.from(charactersOf(name), ({ segment }) => segment)
    .slice(0, count)
    .join('');
}

/** Cuts a long text at about that length, but never within a character. */
export function shorten(text: string, length: number): string {
  const crossing = charactersOf(text).containing(length);
  return crossing ? `${text.slice(0, crossing.index)}…` : text;
}

/** For a name that others have chosen: its line breaks would tear apart the text around it. */
export const inOneLine = (name: string): string => name.replace(/[\n-\r\u0085\u2028\u2029]+/g, ' ');
