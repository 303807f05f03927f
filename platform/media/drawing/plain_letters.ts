/** A letter and its accents, or a Korean syllable, that are written apart. Browsers need minutes for endless accents. */
const APART = /\p{L}\p{M}{1,9}|[\u1100-\u1112][\u1161-\u1175][\u11a8-\u11c2]?/gu;
/** What makes an emoji of others, such as a skin's colour. */
const JOINING = /[\ufe0f\u20e3\u{1f3fb}-\u{1f3ff}\u{e0020}-\u{e007f}]|\u200d\p{Extended_Pictographic}/gu;
const FLAG_LETTERS = /[\u{1f1e6}-\u{1f1ff}]/gu;
const [FIRST_FLAG_LETTER, A] = [0x1f1e6, 65];
const THAI_AM = /([\u0e48-\u0e4b]?)\u0e33/g;
/** Vowels of Hindi that stand beside the letter, with the signs above them. The first stands before all that it joins. */
const HINDI_VOWEL =
  /((?<!\u0930)\u094d\p{L})?\u093f[\u0900-\u0903]*|[\u0903\u093e\u0940\u0949-\u094c][\u0900-\u0903]*/gu;
const SPACE = '\u2005';

/** Writes letters that `Resvg` would lose, or draw over each other, in such a way that it doesn't. */
export const plainLetters = (text: string) =>
  text
    .replace(APART, (letter) => letter.normalize())
    .replace(JOINING, '')
    .replace(FLAG_LETTERS, (letter) => String.fromCharCode((letter.codePointAt(0) ?? 0) - FIRST_FLAG_LETTER + A))
    .replace(THAI_AM, '\u0e4d$1\u0e32')
    .replace(HINDI_VOWEL, (vowel, half) => vowel + SPACE.repeat(half ? 2 : 1));
