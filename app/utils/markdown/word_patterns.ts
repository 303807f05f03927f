/** Pieces of the patterns that find someone's word in a text. Such a pattern needs the flag "u". */

/** Scripts that put no blanks between words. */
export const CJK = /[\u3000-\u30FF\uFF00-\uFF9F\u4E00-\u9FAF\u3400-\u4DBF\uAC00-\uD7A3]/;

export const escapeRegex = (text: string) => text.replace(/[-/\\^$*+?.()|[\]{}]/g, '\\$&');

/** With the flag "u" a hyphen must not be escaped. */
export const literally = (text: string) => escapeRegex(text).replaceAll('\\-', '-');

const WORD_CHARACTER = '[\\p{L}\\p{N}_]';

// `\b` knows only ASCII: beside "é" it holds inside a word, and not at its end.
export const wordStart = (word: string) => (/^(?!\p{ASCII})\p{L}/u.test(word) ? `(?<!${WORD_CHARACTER})` : '\\b');

export const wordEnd = (word: string) => (/(?!\p{ASCII})[\p{L}\p{M}]$/u.test(word) ? `(?!${WORD_CHARACTER})` : '\\b');
