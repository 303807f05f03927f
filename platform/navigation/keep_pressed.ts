import { afterPaint } from '@platform/device/after_paint';
import { holdPress } from '@platform/react_native/held_press';
import { Navigation } from './navigation';

/**
 * Called by the handler of a press, with what it has begun. What was pressed looks so until that has ended, well or not,
 * and until the screen stands that it has opened, or something else is pressed. Returns the work.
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
