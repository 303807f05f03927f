/** Digits count too: they begin keycaps. */
export const isUnicodeEmoji = (text: string) => /\p{Emoji}/u.test(text);
