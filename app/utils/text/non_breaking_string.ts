/** Keeps a name on one line, so that it is cut off at the end of the line instead of at a blank. */
export const nonBreakingString = (text: string) => text.replaceAll(' ', '\u00a0');
