import { useCallback, useEffect, useRef } from 'react';
import { AppState } from 'react-native';
import { handleDraftUpdate } from '@/actions/local/draft_editing';
import type { DraftText } from '@/components/composer/draft_text';
import { forgetUnsavedText, keepUnsavedText } from '@/database/unsaved_text';
import type { DraftPlace } from '@/types/draft';

/** Returns a function that saves the text as a draft. Also calls it when the app or the field goes away. */
export function useSaving(place: DraftPlace, text: DraftText): () => void {
  const timesKept = useRef(0);
  const save = useCallback(
    () =>
      text.save(async (value) => {
        const keptBefore = timesKept.current;
        const { error } = await handleDraftUpdate({ ...place, value });
        // The text in local storage is now older than the draft, and could bring back a message that was sent since.
        // Keep it only if it was written during this save.
        if (!error && keptBefore === timesKept.current) forgetUnsavedText(place);
        return { error };
      }),
    [place, text],
  );

  // Not a layout effect: React also ends those when another screen covers this one.
  useEffect(() => {
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active' || text.isSaved) return;
      keepUnsavedText(place, text.state.value); // the page may be closed before the database has written it
      timesKept.current++;
      void save();
    });
    return () => {
      subscription.remove();
      void save();
    };
  }, [place, text, save]);

  return save;
}
