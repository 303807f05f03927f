import { movementMs } from '@platform/device/reduced_motion';
import { type ReactNode, useLayoutEffect } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useFadingExit } from '@/hooks/use_fading_exit';

const EXIT_MS = 100;

interface Props {
  enterMs: number;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Slides in from above, and fades out when it is removed. */
export function Fading({ enterMs, style, children }: Props) {
  const view = useFadingExit(EXIT_MS);
  useLayoutEffect(() => {
    if (!(view.current instanceof HTMLElement)) return;
    // Animated without changing the element's style: `useFadingExit` copies that, and the copy would slide in again.
    const start = { opacity: 0, transform: 'translateY(-24px)' };
    view.current.animate([start, {}], { duration: movementMs(enterMs), easing: 'ease-in-out' });
  }, [view, enterMs]);
  return (
    <View ref={view} style={style}>
      {children}
    </View>
  );
}
