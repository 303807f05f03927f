/** Writes the digits of any script as "0" to "9". An iPhone's number pad types those of the phone's language. */
export const toPlainDigits = (text: string): string => text.replace(DIGIT, (digit) => String(readDigit(digit)));

/**
 * Writes a typed number as `Number` reads it: "٢٫٥" and "2,5" become "2.5". A comma before three digits stays, since it
 * may part thousands.
 */
export const toPlainNumber = (text: string): string =>
  toPlainDigits(text)
    .replace(/[٫．]/, '.')
    .replace('－', '-')
    .replace(/^(\s*-?\d*),(?!\d{3}\s*$)(?=\d+\s*$)/, '$1.');

const DIGIT = /\p{Nd}/gu;

/** In each script the digits stand in a row, beginning with zero. */
function readDigit(digit: string): number {
  const code = digit.codePointAt(0) ?? 0;
  let value = 0;
  while (/\p{Nd}/u.test(String.fromCodePoint(code - value - 1))) value++;
  return value % 10;
}
