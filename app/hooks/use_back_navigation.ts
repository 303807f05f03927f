import { BACK_BUTTON_ID, Navigation } from '@platform/navigation/navigation';
import { useEffect } from 'react';

/** Runs `callback` when the back button in the top bar of any screen is pressed. */
export function useBackNavigation(callback: () => void): void {
  useEffect(() => {
    const subscription = Navigation.on('buttonPressed', ({ buttonId }) => {
      if (buttonId === BACK_BUTTON_ID) callback();
    });
    return () => subscription.remove();
  }, [callback]);
}
