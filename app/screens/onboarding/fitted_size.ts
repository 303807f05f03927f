import { textSized } from '@/theme/typography';

/** How wide letters are on average, as a share of the text's size. Rather too much than too little. */
const LETTER = 0.66;

/** A text size of `points`, or less where a line of that many letters has no room. `room` is a width in CSS. */
export const fittedSize = (points: number, letters: number, room: string) =>
  `min(${textSized(points)}, calc(${room} / ${letters * LETTER}))`;

/** How many letters the longest word has. Between Chinese, Japanese and Korean letters a line can break anywhere. */
export const longestWord = (text: string) =>
  Math.max(1, ...text.split(/[\s\u2E80-\uFFEF]+/).map(({ length }) => length));
