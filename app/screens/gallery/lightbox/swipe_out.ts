import { makeMutable, withTiming } from 'react-native-reanimated';
import { createGestureHandler } from '@/screens/gallery/gesture_handler';
import { timingConfig } from '@/screens/gallery/motion';

const DISMISS_DISTANCE = 100;
/** A swipe counts as far as it would get in this time after it is let go. */
const COASTING_SECONDS = 0.15;

interface SwipeListeners {
  onSwipeActive: (translateY: number) => void;
  onSwipeFailure: () => void;
  onSwipeSuccess: () => void;
}

/** The swipe up or down that carries the item away. */
export function createSwipeOut({ onSwipeActive, onSwipeFailure, onSwipeSuccess }: SwipeListeners) {
  const translateY = makeMutable(0);
  let isSwiping = false;
  const goBack = () => {
    isSwiping = false;
    translateY.value = withTiming(0, timingConfig);
    onSwipeFailure();
  };
  const onGesture = createGestureHandler({
    shouldHandleEvent: ({ numberOfPointers, velocityX, velocityY }) => {
      isSwiping = numberOfPointers === 1 && Math.abs(velocityY) >= Math.abs(velocityX);
      return isSwiping;
    },
    onActive: ({ numberOfPointers, translationY }) => {
      if (!isSwiping) return;
      // A second finger begins a pinch, and of a zoomed picture's pan nothing more is heard here.
      if (numberOfPointers > 1) return goBack();
      translateY.value = translationY;
      onSwipeActive(translationY);
    },
    onFinish: ({ state, translationY, velocityY }) => {
      if (!isSwiping) return;
      const reach = (translationY + velocityY * COASTING_SECONDS) * Math.sign(translationY);
      if (state === 'end' && reach > DISMISS_DISTANCE) onSwipeSuccess();
      else goBack();
    },
  });
  return { translateY, onGesture, shouldHandleEvent: () => !isSwiping };
}

export type SwipeOut = ReturnType<typeof createSwipeOut>;
