/**
 * A letter that makes the word beside it a longer one, for patterns with the flag "v". Those of East Asian scripts don't:
 * they put no blanks between words.
 */
export const WORD_LETTER = String.raw`[[\p{L}\p{N}_]--[\p{scx=Han}\p{scx=Hiragana}\p{scx=Katakana}\p{scx=Hangul}\p{scx=Thai}]]`;
