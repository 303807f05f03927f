import { Keyboard } from '@platform/react_native/keyboard';
import { Platform } from '@platform/react_native/platform';
import { useEffect, useState } from 'react';

/**
 * The height that screens leave free for the keyboard. On an iPhone it is 0, since each screen there makes room by
 * itself.
 */
export function useKeyboardRoom() {
  const [room, setRoom] = useState(0);
  useEffect(() => {
    if (Platform.OS === 'ios') return;
    const shown = Keyboard.addListener('keyboardDidShow', ({ endCoordinates }) => setRoom(endCoordinates.height));
    const hidden = Keyboard.addListener('keyboardDidHide', () => setRoom(0));
    return () => {
      shown.remove();
      hidden.remove();
    };
  }, []);
  return room;
}
