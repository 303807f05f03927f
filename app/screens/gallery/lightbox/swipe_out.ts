import { makeMutable, withTiming } from 'react-native-reanimated';
import { createGestureHandler } from '@/screens/gallery/gesture_handler';
import { timingConfig } from '@/screens/gallery/motion';

const DISMISS_DISTANCE = 100;
/** A swipe also counts the distance that it would cover in this time after the finger is lifted. */
const COASTING_SECONDS = 0.15;

interface SwipeListeners {
  onSwipeActive: (translateY: number) => void;
  onSwipeFailure: () => void;
  onSwipeSuccess: () => void;
}

/** Handles the swipe up or down that closes the gallery. */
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
      // A second finger begins a pinch. Once that zooms the picture, this handler gets no further events.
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
