import { afterPaint } from '@platform/device/after_paint';
import { holdPress } from '@platform/react_native/held_press';
import { Navigation } from './navigation';

/**
 * Call this in the handler of a press, with the work that the handler has begun. The pressed component looks pressed
 * until the work has ended, well or not, and the screen that it has opened stands. It stops earlier if another
 * component is pressed. Returns the work.
 */
export function keepPressed<Work>(work: Work): Work {
  if (work instanceof Promise) {
    const letGo = holdPress();
    void work
      .catch(() => {})
      .then(afterPaint)
      .then(Navigation.whenStill)
      .then(letGo);
  }
  return work;
}
