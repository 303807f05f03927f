import type { GestureEvent } from '@platform/react_native/gestures';

type Step = (event: GestureEvent) => void;

/** The functions that handle a gesture, in the order in which they are called. */
interface GestureSteps {
  /** Decides whether the gesture is handled when it begins. If not, no other function is called for it. */
  shouldHandleEvent: (event: GestureEvent) => boolean;
  onStart?: Step;
  /** Also called for the first event. */
  onActive?: Step;
  /** Called when the gesture has ended or was cancelled. */
  onFinish?: Step;
}

/** Returns a listener for gesture events that calls these functions. */
export function createGestureHandler(steps: GestureSteps): Step {
  let isHandled = false;
  return (event) => {
    const begins = event.oldState === 'began' && event.state === 'active';
    if (begins) isHandled = steps.shouldHandleEvent(event);
    if (!isHandled) return;
    if (begins) steps.onStart?.(event);
    if (event.state === 'active') return steps.onActive?.(event);
    isHandled = false;
    steps.onFinish?.(event);
  };
}
