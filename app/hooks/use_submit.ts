import { type DependencyList, useMemo, useState } from 'react';
import { Keyboard } from 'react-native';
import { preventDoubleTap } from './double_tap';

/**
 * For a form that takes a while to be sent: however often the button is pressed, the same `values` go out once, and
 * nothing else does meanwhile.
 */
export function useSubmit(send: () => Promise<unknown>, values: DependencyList) {
  const [isBusy, setBusy] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other values needn't wait.
  const once = useMemo(() => preventDoubleTap((work: () => unknown) => work()), values);
  const submit = () => {
    Keyboard.dismiss();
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
