import type { KeyboardAwareScrollViewHandle } from '@platform/react_native/KeyboardAwareScrollView';
import { Platform } from '@platform/react_native/platform';
import { type DependencyList, type RefObject, useEffect, useState } from 'react';
import { Keyboard, type KeyboardEvent, type ViewInstance } from 'react-native';
import { useIsTablet, useSafeAreaInsets, useTextScale, useWindowDimensions } from './device';

const SHOWS = Platform.select({ ios: 'keyboardWillShow', android: 'keyboardDidShow' } as const);
const HIDES = Platform.select({ ios: 'keyboardWillHide', android: 'keyboardDidHide' } as const);

/** `useAvoidKeyboard` doesn't scroll a form by less than this. */
const SMALLEST_OFFSET = 80;

/** The keyboard's height, 0 while it is closed, and how many milliseconds its animation takes. */
export function useKeyboardHeightWithDuration(): { height: number; duration: number } {
  const [keyboard, setKeyboard] = useState(() => ({ height: Keyboard.metrics()?.height ?? 0, duration: 0 }));
  useEffect(() => {
    const shown = Keyboard.addListener(SHOWS, ({ endCoordinates, duration }: KeyboardEvent) =>
      setKeyboard({ height: endCoordinates.height, duration: duration ?? 0 }),
    );
    const hidden = Keyboard.addListener(HIDES, ({ duration }: KeyboardEvent) =>
      setKeyboard({ height: 0, duration: duration ?? 0 }),
    );
    return () => {
      shown.remove();
      hidden.remove();
    };
  }, []);
  return keyboard;
}

export const useKeyboardHeight = (): number => useKeyboardHeightWithDuration().height;

/**
 * Whether the keyboard leaves so little of the window that a header, bookmarks, a few messages and the composer don't
 * fit. What one can do without while writing then makes room. `taken` is the height of what else must stay in sight.
 */
export function useIsCramped(taken = 0): boolean {
  const { height } = useWindowDimensions();
  return height - useKeyboardHeight() - taken < 110 + 140 * useTextScale();
}

/** How far below the window's upper edge a view begins. Measured again when the keyboard or one of `values` changes. */
export function useViewPosition(view: RefObject<ViewInstance | null>, values: DependencyList = []): number {
  const [position, setPosition] = useState(0);
  const keyboardHeight = useKeyboardHeight();
  const isTablet = useIsTablet();

  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of `values` means that the view may have moved.
  useEffect(() => {
    view.current?.measureInWindow((_x, y) => setPosition(y));
  }, [view, position, keyboardHeight, isTablet, ...values]);
  return position;
}

/** How many points of a view the keyboard covers, or the system's lower bar on an iPhone with a closed keyboard. */
export function useKeyboardOverlap(view: RefObject<ViewInstance | null>, containerHeight: number): number {
  const keyboardHeight = useKeyboardHeight();
  const { height } = useWindowDimensions();
  const { bottom } = useSafeAreaInsets();
  const isTablet = useIsTablet();
  // the first value is wrong while the screen slides in.
  const position = useViewPosition(view, [containerHeight]);
  const spaceBelow = Math.max(0, height - containerHeight - position);
  const covering = !keyboardHeight && Platform.OS === 'ios' && !isTablet ? bottom : keyboardHeight;
  return Math.max(0, covering - spaceBelow);
}

/** Scrolls a form by the keyboard's height divided by `ratio`, and back when the keyboard closes. */
export function useAvoidKeyboard(form: RefObject<KeyboardAwareScrollViewHandle | null>, ratio = 3): void {
  const height = useKeyboardHeight();
  useEffect(() => {
    const offset = height / ratio;
    form.current?.scrollToPosition(0, offset < SMALLEST_OFFSET ? 0 : offset);
  }, [form, height, ratio]);
}
