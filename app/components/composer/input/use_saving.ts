import { useCallback, useEffect, useRef } from 'react';
import { AppState } from 'react-native';
import { handleDraftUpdate } from '@/actions/local/draft_editing';
import type { DraftText } from '@/components/composer/draft_text';
import { Events } from '@/constants';
import { forgetUnsavedText, keepUnsavedText } from '@/database/unsaved_text';
import type { DraftPlace } from '@/types/draft';
import { DeviceEvents } from '@/utils/device_events';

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
    const keep = () => {
      if (text.isSaved) return;
      keepUnsavedText(place, text.state.value); // the database may be closed before it has written it
      timesKept.current++;
      void save();
    };
    const keepHere = (serverUrl: string) => serverUrl === place.serverUrl && keep();
    const subscriptions = [
      AppState.addEventListener('change', (state) => state !== 'active' && keep()),
      DeviceEvents.addListener(Events.SERVER_LOGOUT, ({ serverUrl }) => keepHere(serverUrl)),
      DeviceEvents.addListener(Events.SESSION_EXPIRED, keepHere),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
      void save();
    };
  }, [place, text, save]);

  return save;
}
