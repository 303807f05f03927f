import { useEffect, useEffectEvent, useState } from 'react';
import { AppState } from 'react-native';

/**
 * For settings that aren't saved with each press, such as a text that is being typed. Calls `save` when the user leaves
 * the screen or the app, if `values` have changed since the screen opened or was last saved.
 */
export function useSaveOnLeaving(values: unknown, save: () => void): void {
  const json = JSON.stringify(values);
  const [saved] = useState({ json });
  const onLeaving = useEffectEvent(() => {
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
