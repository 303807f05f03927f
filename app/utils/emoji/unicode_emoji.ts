/** Whether the text may contain emoji. Digits match too, since the emoji of keys begin with them. */
export const isUnicodeEmoji = (text: string) => /\p{Emoji}/u.test(text);
