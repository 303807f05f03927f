/**
 * A panel, such as the emoji picker, that takes the soft keyboard's place below the composer. Each screen with posts
 * has its own `ExtraKeyboardProvider`.
 */
import {
  createContext,
  type DependencyList,
  type ReactNode,
  use,
  useCallback,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { Keyboard } from 'react-native';
import { usePreventDoubleTap } from './double_tap';

interface ExtraKeyboardState {
  isExtraKeyboardVisible: boolean;
  /** What the panel shows. */
  component: ReactNode;
  showExtraKeyboard: (component: ReactNode) => void;
  hideExtraKeyboard: () => void;
  registerTextInputFocus: () => void;
  registerTextInputBlur: () => void;
}

/** How many milliseconds the panel stays after the text field got the focus, until the keyboard is open. */
const HAND_OVER = 400;

export const ExtraKeyboardContext = createContext<ExtraKeyboardState | undefined>(undefined);

export function ExtraKeyboardProvider({ children }: { children: ReactNode }) {
  const [isExtraKeyboardVisible, setVisible] = useState(false);
  const [component, setComponent] = useState<ReactNode>(null);
  const hasFocus = useRef(false);
  const handOver = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => {
    const hidden = Keyboard.addListener('keyboardDidHide', () => hasFocus.current && setVisible(false));
    return () => hidden.remove();
  }, []);

  const commands = useMemo(() => {
    const show = (isVisible: boolean, content: ReactNode) => {
      clearTimeout(handOver.current);
      setVisible(isVisible);
      setComponent(content);
      dismissSoftKeyboard();
    };
    return {
      showExtraKeyboard: (content: ReactNode) => show(true, content),
      hideExtraKeyboard: () => show(false, null),
      registerTextInputFocus() {
        hasFocus.current = true;
        clearTimeout(handOver.current);
        handOver.current = setTimeout(() => setVisible(false), HAND_OVER);
      },
      registerTextInputBlur() {
        hasFocus.current = false;
      },
    };
  }, []);

  const state = useMemo(
    () => ({ ...commands, isExtraKeyboardVisible, component }),
    [commands, isExtraKeyboardVisible, component],
  );
  return <ExtraKeyboardContext value={state}>{children}</ExtraKeyboardContext>;
}

export function useExtraKeyboardContext(): ExtraKeyboardState {
  const state = use(ExtraKeyboardContext);
  if (!state) throw new Error('useExtraKeyboardContext must be used within a ExtraKeyboardProvider');
  return state;
}

/** Returns a press handler that hides both keyboards first. `values` are the values that `handler` reads. */
export function useHideExtraKeyboardIfNeeded<Args extends unknown[]>(
  handler: (...args: Args) => unknown,
  values: DependencyList = [],
) {
  const { isExtraKeyboardVisible, hideExtraKeyboard } = useExtraKeyboardContext();
  // biome-ignore lint/correctness/useExhaustiveDependencies: `values` stand for what `handler` reads.
  const hideAndHandle = useCallback(
    (...args: Args) => {
      if (isExtraKeyboardVisible) hideExtraKeyboard();
      else dismissSoftKeyboard();
      return handler(...args);
    },
    [isExtraKeyboardVisible, hideExtraKeyboard, ...values],
  );
  return usePreventDoubleTap(hideAndHandle);
}

function dismissSoftKeyboard() {
  if (Keyboard.isVisible()) Keyboard.dismiss();
}
