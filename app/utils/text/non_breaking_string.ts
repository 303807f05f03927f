/** For names on one line: they are cut at their end, not at a blank. */
export const nonBreakingString = (text: string) => text.replaceAll(' ', '\u00a0');
