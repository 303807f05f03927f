import { type ComponentType, useEffect, useState } from 'react';
import { logError } from '@/utils/log';
import { EmojiLiteral } from './EmojiLiteral';
import type { EmojiProps } from './emoji_props';

let Renderer: ComponentType<EmojiProps> | undefined;

/** Draws an emoji by its name. The component that does so has the table of all emoji, and is loaded on first use. */
export function EmojiWrapper(props: EmojiProps) {
  const [Drawing, setDrawing] = useState(() => Renderer);
  useEffect(() => {
    if (!Drawing) load().then(() => setDrawing(() => Renderer));
  }, [Drawing]);
  return Drawing ? <Drawing {...props} /> : <EmojiLiteral {...props} />;
}

async function load() {
  try {
    Renderer = (await import('./Emoji')).Emoji;
  } catch (error) {
    logError('Emoji can’t be drawn', error);
  }
}
