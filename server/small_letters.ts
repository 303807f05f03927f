/** Small letters as databases write them: that of a Turkish "İ" is a plain "i". */
export const smallLetters = (text: string) => text.toLowerCase().replaceAll('i\u0307', 'i');
