import type { GestureEvent } from '@platform/react_native/gestures';

type Step = (event: GestureEvent) => void;

/** In the order in which they run for one event. */
interface GestureSteps {
  /** Asked when a gesture begins. One that is refused reaches none of the other steps. */
  shouldHandleEvent: (event: GestureEvent) => boolean;
  onStart?: Step;
  /** For the event that starts it too. */
  onActive?: Step;
  /** When it has ended or was cancelled. */
  onFinish?: Step;
}

/** Turns the events of one kind of gesture into calls of its steps. */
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
