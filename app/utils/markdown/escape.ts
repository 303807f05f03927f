const PUNCTUATION = /[!-/:-@[-`{-~]/g;

/** Escapes a text so that markdown shows it as it is, in one line, anywhere in a paragraph. */
export const escapeMarkdown = (text: string): string => text.trim().replace(/\s+/g, ' ').replace(PUNCTUATION, '\\$&');
