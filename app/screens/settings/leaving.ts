import { useEffect, useEffectEvent, useState } from 'react';
import { AppState } from 'react-native';

/**
 * For settings that aren't saved with each press, such as a text that is being typed. Calls `save` when the user leaves
 * the screen or the app, if `values` differ from those that were last saved, at first `stored`.
 */
export function useSaveOnLeaving<Values>(values: Values, { stored, save }: { stored: Values; save: () => unknown }) {
  const [saved] = useState({ json: JSON.stringify(stored) });
  const onLeaving = useEffectEvent(() => {
    const json = JSON.stringify(values);
    if (json === saved.json) return;
    saved.json = json;
    save();
  });
  useEffect(() => {
    const subscription = AppState.addEventListener('change', (state) => state === 'background' && onLeaving());
    return () => {
      subscription.remove();
      onLeaving();
    };
  }, []);
}
