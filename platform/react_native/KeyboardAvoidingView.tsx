import { useRef } from 'react';
import type { KeyboardAvoidingViewProps, ViewInstance } from 'react-native';
import { View } from 'react-native-web';
import { useKeyboardOverlap } from './use_keyboard_overlap';

/** Keeps its content above the keyboard by a padding at its lower end, whichever `behavior` is given. */
export function KeyboardAvoidingView(props: KeyboardAvoidingViewProps) {
  const { behavior, contentContainerStyle, enabled = true, keyboardVerticalOffset = 0, style, ...rest } = props;
  const view = useRef<ViewInstance>(null);
  const { overlap } = useKeyboardOverlap(view);
  const room = enabled && behavior && overlap ? overlap + keyboardVerticalOffset : 0;
  return <View {...rest} ref={view} style={[style, { paddingBottom: room }]} />;
}
