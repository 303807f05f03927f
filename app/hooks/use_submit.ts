import { type DependencyList, useMemo, useState } from 'react';
import { Keyboard } from 'react-native';
import { preventDoubleTap } from './double_tap';

/**
 * Returns `submit` for a form's button. It calls `send` unless another `send` is running, and only once for the same
 * `values` within the time of a double tap.
 */
export function useSubmit(send: () => Promise<unknown>, values: DependencyList) {
  const [isBusy, setBusy] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: new `values` may be sent at once, so they get a new guard.
  const once = useMemo(() => preventDoubleTap((work: () => unknown) => work()), values);
  const submit = () => {
    if (Keyboard.isVisible()) Keyboard.dismiss(); // else the field keeps the focus, for who types with real keys
    if (isBusy) return;
    once(async () => {
      setBusy(true);
      try {
        await send();
      } finally {
        setBusy(false);
      }
    });
  };
  return { isBusy, submit };
}
