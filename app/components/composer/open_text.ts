/**
 * Finds the text field that shows a draft. After sending, that may be another one than before, because the composer was
 * closed and opened again.
 */
import type { DraftPlace } from '@/types/draft';
import type { DraftText } from './draft_text';

const openTexts = new Map<DraftText, DraftPlace>();

/** Changes the text in the field that shows the draft. Does nothing if the draft isn't open. */
export function updateOpenText({ serverUrl, channelId, rootId }: DraftPlace, change: (text: string) => string): void {
  for (const [text, place] of openTexts) {
    if (place.serverUrl === serverUrl && place.channelId === channelId && place.rootId === rootId) {
      text.updateValue(change);
    }
  }
}

/** Makes the text available to `updateOpenText`. Returns the function that ends this. */
export function registerOpenText(place: DraftPlace, text: DraftText): () => void {
  openTexts.set(text, place);
  return () => void openTexts.delete(text);
}
