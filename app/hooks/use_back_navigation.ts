import { BACK_BUTTON_ID, Navigation } from '@platform/navigation/navigation';
import { useEffect } from 'react';

/** Runs `callback` in place of going back when a top bar's back button is pressed, on whichever screen. */
export function useBackNavigation(callback: () => void): void {
  useEffect(() => {
    const subscription = Navigation.on('buttonPressed', ({ buttonId }) => {
      if (buttonId === BACK_BUTTON_ID) callback();
    });
    return () => subscription.remove();
  }, [callback]);
}
