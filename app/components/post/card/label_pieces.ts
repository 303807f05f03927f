import { reEmoji, reEmoticon, reMain } from '@/constants/emoji';
import { getEmoticonName } from '@/utils/emoji/emoji';

interface LabelPiece {
  /** The text as it was written. */
  literal: string;
  emojiName?: string;
}

/** Splits a button's label into emoji and the text between them. */
export function cutLabel(label: string): LabelPiece[] {
  const pieces: LabelPiece[] = [];
  for (let rest = label; rest; ) {
    const piece = firstPiece(rest);
    const last = pieces.at(-1);
    if (last && !last.emojiName && !piece.emojiName) last.literal += piece.literal;
    else pieces.push(piece);
    rest = rest.slice(piece.literal.length);
  }
  return pieces;
}

function firstPiece(text: string): LabelPiece {
  const [named, name] = reEmoji.exec(text) ?? [];
  if (named) return { literal: named, emojiName: name };
  const [emoticon] = reEmoticon.exec(text) ?? [];
  const emojiName = emoticon && getEmoticonName(emoticon);
  return emoticon && emojiName ? { literal: emoticon, emojiName } : { literal: reMain.exec(text)?.[0] ?? text };
}
