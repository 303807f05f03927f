import { DOUBLE_TAP_MS } from '@platform/react_native/taps';
import { useRef } from 'react';
import { muteMyself, unmuteMyself } from '@/calls/actions/join';

/**
 * Returns the press handler of a button that mutes and unmutes. The second tap of a double tap never opens the
 * microphone, while muting waits for nothing.
 */
export function useMuteSwitch(isMuted: boolean): () => void {
  const lastPress = useRef(Number.NEGATIVE_INFINITY);
  return () => {
    const now = performance.now();
    const isDouble = now - lastPress.current < DOUBLE_TAP_MS;
    lastPress.current = now;
    if (!isMuted) muteMyself();
    else if (!isDouble) unmuteMyself();
  };
}
