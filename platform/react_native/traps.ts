import type { ReactNode } from 'react';
import { Platform } from './platform';

/** Shorter texts do no harm. */
const HARMLESS = 60;
/** What stands on the letter before it: marks, skin tones, the Thai and Lao "am", and what is unseen between them. */
const ON_LETTER = String.raw`[\p{M}\p{Emoji_Modifier}\u0e33\u0eb3\p{Default_Ignorable_Code_Point}]`;
const TOWER = new RegExp(`(${ON_LETTER}{30})${ON_LETTER}+`, 'gu');
/** A part of a long stretch without blanks, which ends between two letters if it can; else of a text, with its blank. */
const PART = /(\S{100,150}?(?<=\p{L})(?=\p{L})|\S{150}|.{300,400}?\s(?=\S))/su;
/** More characters than a line shows on the widest screen. */
const LINE_LENGTH = 2000;

/**
 * Prepares what somebody has written for being drawn, since Chromium would need minutes to lay out some texts. `Text`
 * does it for its own strings; who draws them without it, or in a fragment, calls this.
 *
 * Of thousands of marks on one letter 30 stay. A long text is handed over in parts: for each line, the browser goes through
 * all words of a text whose letters the app's font lacks, as in Hindi or Arabic, and shapes a stretch without blanks anew.
 * That changes nothing that can be seen or copied. Of a text that is cut off after some `lines`, the rest goes.
 */
export function withoutTraps(node: ReactNode, lines = Number.POSITIVE_INFINITY): ReactNode {
  if (Array.isArray(node)) return node.map((part) => withoutTraps(part, lines));
  if (typeof node !== 'string' || node.length <= HARMLESS) return node;
  const parts = harmlessParts(node.slice(0, lines * LINE_LENGTH));
  return parts.length > 1 ? parts : parts[0];
}

/** Leaves out marks beyond the first 30 on a letter. For texts that can't be handed over in parts. */
export const withoutTowers = (text: string) => text.replace(TOWER, '$1');

/**
 * The texts to draw one after the other in place of a long one. An iPhone's browser needs no parts, and would take each
 * end for the end of a word: Thai would break elsewhere.
 */
export function harmlessParts(text: string): string[] {
  const safe = withoutTowers(text);
  return Platform.OS === 'ios' ? [safe] : safe.split(PART);
}
