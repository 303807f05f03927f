const LETTERS = Array.from('0123456789abcdefghijklmnopqrstuvwxyz', (letter) => letter.charCodeAt(0));

/** Gives numbers from 0 to below 1. */
export type Random = () => number;

/** The same numbers for the same seed. */
export function seededRandom(seed: number): Random {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** 26 lower-case letters and digits, as links to messages expect. */
export function randomId(random: Random) {
  const codes = Array.from({ length: 26 }, () => LETTERS[Math.floor(random() * LETTERS.length)] ?? 0);
  return String.fromCharCode(...codes);
}
