/** Patterns by which SQLite finds what somebody has typed. */
import { variantsOf } from './latinise';

/** For a LIKE pattern: replaces every character but letters and digits by the sign for any character. */
export const sanitizeLikeString = (term: string): string => term.replace(/[^\p{L}\p{Nd}]/gu, '_');

/** No name is as long, and SQLite refuses long patterns. */
const LONGEST_TERM = 200;

/**
 * Makes a GLOB pattern that matches the term in either case, which LIKE does for ASCII letters only. Plain letters also
 * match those with accents: "zoe" finds "Zoë". So do wide signs and others: "１０" finds "10". The text that is searched
 * must be `inPatternLetters`.
 */
export const inEitherForm = (term: string): string =>
  term
    .slice(0, LONGEST_TERM)
    .replace(/[！-～]/g, (wide) => wide.normalize('NFKC'))
    .replaceAll('ß', 'ss')
    .replace(/[\p{L}\d*?[]/gu, (sign) => `[${sign.toLowerCase()}${capitalOf(sign)}${variantsOf(sign)}]`)
    .replace(/[ \u3000]/g, '[ \u3000]'); // the blank of Japanese keyboards, which may also stand in a name

/** SQL for a text as `inEitherForm` finds it. A pattern can't say that "ß" is the same as two letters. */
export const inPatternLetters = (text: string): string => `replace(${text}, 'ß', 'ss')`;

/** Some letters have a capital of two letters, each of which would match by itself. */
const capitalOf = (sign: string) => (sign.toUpperCase().length > sign.length ? sign : sign.toUpperCase());
