import { prefersReducedMotion } from '@platform/device/reduced_motion';
import { type ReactNode, useLayoutEffect } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useFadingExit } from '@/hooks/use_fading_exit';

const EXIT_MS = 100;

interface Props {
  enterMs: number;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Comes in from above, and fades when it goes. */
export function Fading({ enterMs, style, children }: Props) {
  const view = useFadingExit(EXIT_MS);
  useLayoutEffect(() => {
    const isCalm = prefersReducedMotion();
    if (isCalm || !(view.current instanceof HTMLElement)) return;
    // Not by its style, which would make what fades come in once more.
    const start = { opacity: 0, transform: 'translateY(-24px)' };
    view.current.animate([start, {}], { duration: enterMs, easing: 'ease-in-out' });
  }, [view, enterMs]);
  return (
    <View ref={view} style={style}>
      {children}
    </View>
  );
}
