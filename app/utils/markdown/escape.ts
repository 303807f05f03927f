const PUNCTUATION = /[!-/:-@[-`{-~]/g;

/** Free text that shows as it is, in one line, wherever it stands in a markdown paragraph. */
export const escapeMarkdown = (text: string): string => text.trim().replace(/\s+/g, ' ').replace(PUNCTUATION, '\\$&');
