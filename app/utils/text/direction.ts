/** Finds letters from the Hebrew to the Arabic blocks, and later ones that are read from right to left too. */
export const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]/u;
const LEFT_TO_RIGHT = new RegExp(`(?!${RIGHT_TO_LEFT.source})\\p{L}`, 'u');

/**
 * Puts marks around a name that runs against the text beside it. Without them, the whole line would follow a name that
 * stands first, and a number the name before it. The texts of `formatMessage` have it done to their values.
 */
export function setApart(name: string, { inRightToLeft = false }: { inRightToLeft?: boolean } = {}): string {
  const isAgainst = (inRightToLeft ? LEFT_TO_RIGHT : RIGHT_TO_LEFT).test(name);
  const mark = inRightToLeft ? '\u200f' : '\u200e';
  const endsWithLink = /:\/\/\S*$/.test(name); // which would take the mark along
  return isAgainst ? mark + name + (endsWithLink ? '' : mark) : name;
}

/** Takes the marks out of a text that is copied: whoever pastes it somewhere couldn't see them. */
export const withoutMarks = (text: string): string => text.replace(/[\u200e\u200f]/g, '');
