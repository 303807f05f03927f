import { addSplitViewListener } from '@platform/device/split_view';
import { useCallback, useEffect } from 'react';
import { AppState } from 'react-native';
import { handleDraftUpdate } from '@/actions/local/draft_editing';
import type { DraftText } from '@/components/composer/draft_text';
import { Events } from '@/constants';
import { forgetUnsavedText, keepUnsavedText } from '@/database/unsaved_text';
import type { DraftPlace } from '@/types/draft';
import { DeviceEvents } from '@/utils/device_events';

/** How much typing is lost at most when the app ends without a sign, as with an empty battery. */
const KEEP_MS = 1000;

/**
 * Returns a function that saves the text as a draft. Also calls it when the app or the field goes away. Meanwhile what
 * is typed stands in local storage.
 */
export function useSaving(place: DraftPlace, text: DraftText): () => void {
  const save = useCallback(
    () =>
      text.save(async (value) => {
        const { error } = await handleDraftUpdate({ ...place, value });
        if (error) return { error };
        // What local storage has may be older than the draft, and could bring back a message that was sent since.
        const now = text.state.value;
        if (now && now !== value) keepUnsavedText(place, now);
        else forgetUnsavedText(place);
        return {};
      }),
    [place, text],
  );

  // Not a layout effect: React also ends those when another screen covers this one.
  useEffect(() => {
    const keep = () => {
      if (text.isSaved) return;
      keepUnsavedText(place, text.state.value); // the database may be closed before it has written it
      void save();
    };
    const keepHere = (serverUrl: string) => serverUrl === place.serverUrl && keep();
    const subscriptions = [
      AppState.addEventListener('change', (state) => state !== 'active' && keep()),
      addSplitViewListener(keep), // another screen may take over, whose field reads the draft before this one goes
      DeviceEvents.addListener(Events.SERVER_LOGOUT, ({ serverUrl }) => keepHere(serverUrl)),
      DeviceEvents.addListener(Events.SESSION_EXPIRED, keepHere),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
      void save();
    };
  }, [place, text, save]);

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const keep = () => {
      timer = undefined;
      if (!text.isSaved) keepUnsavedText(place, text.state.value);
    };
    const unsubscribe = text.subscribe(() => {
      if (!text.isSaved) timer ??= setTimeout(keep, KEEP_MS);
    });
    return () => {
      unsubscribe();
      clearTimeout(timer);
    };
  }, [place, text]);

  return save;
}
