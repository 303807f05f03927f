import { type Ref, useEffect, useImperativeHandle, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, type ScrollViewProps } from 'react-native';
import { useKeyboardOverlap } from './use_keyboard_overlap';

export interface KeyboardAwareScrollViewHandle {
  scrollToPosition(x: number, y: number, animated?: boolean): void;
}

interface Props extends ScrollViewProps {
  ref?: Ref<KeyboardAwareScrollViewHandle>;
  /** Brings the field that is typed in above the keyboard. */
  enableAutomaticScroll?: boolean;
  /** When the keyboard closes, the form scrolls back to where it was. */
  enableResetScrollToCoords?: boolean;
  /** The space that is left between the focused field and the keyboard. */
  extraScrollHeight?: number;
}

/** A form of which every field can be reached while the keyboard is open. */
export function KeyboardAwareScrollView(props: Props) {
  const { ref, enableAutomaticScroll = true, enableResetScrollToCoords = true, extraScrollHeight = 0, ...rest } = props;
  const view = useRef<ScrollViewInstance>(null);
  const before = useRef<number>(undefined); // undefined while the keyboard is closed
  const { height, overlap } = useKeyboardOverlap(view);
  useImperativeHandle(ref, () => ({
    scrollToPosition: (x, y, animated = true) => view.current?.scrollTo({ x, y, animated }),
  }));

  // biome-ignore lint/correctness/useExhaustiveDependencies: only the keyboard moves the form.
  useEffect(() => {
    const form = view.current;
    const field = document.activeElement;
    if (!(form instanceof HTMLElement)) return;
    if (!height) {
      if (enableResetScrollToCoords && before.current !== undefined) form.scrollTo({ y: before.current });
      before.current = undefined;
      return;
    }
    before.current ??= form.scrollTop;
    if (enableAutomaticScroll && form.contains(field)) {
      const below = (field?.getBoundingClientRect().bottom ?? 0) + extraScrollHeight;
      const hidden = below - (form.getBoundingClientRect().bottom - overlap);
      if (hidden > 0) form.scrollTo({ y: form.scrollTop + hidden });
    }
    props.onContentSizeChange?.(form.scrollWidth, form.scrollHeight); // `ScrollView` doesn't tell of a padding
  }, [height]);
  return (
    <ScrollView
      {...rest}
      ref={view}
      contentContainerStyle={[
        rest.contentContainerStyle,
        overlap > 0 && { paddingBottom: overlap + extraScrollHeight },
      ]}
    />
  );
}
