/** Accepts any text with one "@" and no white space. The domain needs no dot, as in "ann@localhost". */
export const isEmail = (text: string) => /^[^\s@]+@[^\s@]+$/.test(text);

/** "out of office" becomes "Out Of Office". */
export const toTitleCase = (text: string) =>
  text.replace(/\w\S*/g, (word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase());

export const hasTrailingSpaces = (text: string) => /\s$/.test(text);
