/** A send may end after its composer has closed, and after another one has opened on the same draft. */
import type { DraftPlace } from '@/types/draft';
import type { DraftText } from './draft_text';

const openTexts = new Map<DraftText, DraftPlace>();

/** Changes the text of the field that shows this draft now. Without one it does nothing. */
export function updateOpenText({ serverUrl, channelId, rootId }: DraftPlace, change: (text: string) => string): void {
  for (const [text, place] of openTexts) {
    if (place.serverUrl === serverUrl && place.channelId === channelId && place.rootId === rootId) {
      text.updateValue(change);
    }
  }
}

/** Lets `updateOpenText` reach the text, until the function that it gives is called. */
export function registerOpenText(place: DraftPlace, text: DraftText): () => void {
  openTexts.set(text, place);
  return () => void openTexts.delete(text);
}
