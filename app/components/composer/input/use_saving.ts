import { useCallback, useEffect, useRef } from 'react';
import { AppState } from 'react-native';
import { handleDraftUpdate } from '@/actions/local/draft_editing';
import type { DraftText } from '@/components/composer/draft_text';
import { forgetUnsavedText, keepUnsavedText } from '@/database/unsaved_text';
import type { DraftPlace } from '@/types/draft';

/** Stores the text as the draft when the app leaves the front and when the field goes. Gives the function that does. */
export function useSaving(place: DraftPlace, text: DraftText): () => void {
  const timesKept = useRef(0);
  const save = useCallback(
    () =>
      text.save(async (value) => {
        const keptBefore = timesKept.current;
        const { error } = await handleDraftUpdate({ ...place, value });
        // What was kept before this save is no newer than the draft. Left there, it would bring back a text sent since.
        if (!error && keptBefore === timesKept.current) forgetUnsavedText(place);
        return { error };
      }),
    [place, text],
  );

  // No layout effect: those of a covered screen end too.
  useEffect(() => {
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active' || text.isSaved) return;
      keepUnsavedText(place, text.state.value); // the page may end before the database has it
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
