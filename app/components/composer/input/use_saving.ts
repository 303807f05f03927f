import { useCallback, useEffect } from 'react';
import { AppState } from 'react-native';
import { handleDraftUpdate } from '@/actions/local/draft_editing';
import type { DraftText } from '@/components/composer/draft_text';
import { forgetUnsavedText, keepUnsavedText } from '@/database/unsaved_text';
import type { DraftPlace } from '@/types/draft';

/** Stores the text as the draft when the app leaves the front and when the field goes. Gives the function that does. */
export function useSaving(place: DraftPlace, text: DraftText): () => void {
  const save = useCallback(async () => {
    if (text.isSaved) return;
    await text.save((value) => handleDraftUpdate({ ...place, value }));
    if (text.isSaved) forgetUnsavedText(place);
  }, [place, text]);

  // No layout effect: those of a covered screen end too.
  useEffect(() => {
    const subscription = AppState.addEventListener('change', (state) => {
      if (state === 'active' || text.isSaved) return;
      keepUnsavedText(place, text.state.value); // the page may end before the database has it
      void save();
    });
    return () => {
      subscription.remove();
      void save();
    };
  }, [place, text, save]);

  return save;
}
