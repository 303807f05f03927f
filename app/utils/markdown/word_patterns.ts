/** Parts of regular expressions that find a word in a text. They need the flag "u". */

/** Characters of scripts that put no blanks between words. */
export const CJK = /[\u3000-\u30FF\uFF00-\uFF9F\u4E00-\u9FAF\u3400-\u4DBF\uAC00-\uD7A3]/;

export const escapeRegex = (text: string) => text.replace(/[-/\\^$*+?.()|[\]{}]/g, '\\$&');

/** Escapes a text for a regular expression with the flag "u", which doesn't allow an escaped hyphen. */
export const literally = (text: string) => escapeRegex(text).replaceAll('\\-', '-');

/** For patterns in any case, whose flag doesn't know that a Turkish "İ" is the capital of "i", and "I" that of "ı". */
export const withPlainI = (text: string) => text.replace(/[İı]/g, 'i');

/** The latest ones: a text is searched for several patterns in turn. */
let converted: { text: string; plain: string }[] = [];
const MOST_CONVERTED = 10;

/** The text in which the pattern finds its word. Each character has the same place in both. */
export function asSeenBy({ ignoreCase }: RegExp, text: string) {
  if (!ignoreCase) return text;
  // What follows a match is searched next. Converting that anew each time would take seconds in a long text.
  const known = converted.find((whole) => whole.text.endsWith(text)) ?? { text, plain: withPlainI(text) };
  converted = [known, ...converted.filter((other) => other !== known)].slice(0, MOST_CONVERTED);
  return known.plain.slice(known.plain.length - text.length);
}

const WORD_CHARACTER = '[\\p{L}\\p{M}\\p{N}_]';

// `\b` only knows ASCII letters: it also matches inside a word beside an "é", and not after an "é" at the end.
// Before a sign such as "@" it would even demand a letter.
export const wordStart = (word: string) => (/^\w/.test(word) ? '\\b' : `(?<!${WORD_CHARACTER})`);

export const wordEnd = (word: string) => (/[\w\s]$/.test(word) ? '\\b' : `(?!${WORD_CHARACTER})`);
