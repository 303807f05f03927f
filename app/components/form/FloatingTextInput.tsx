/*
 * Draws a text field whose label moves between the inside of the box and its border, with chips
 * before the text, an element after it and an error below. `useText` follows the text and the
 * focus by wrapping the caller's handlers, whether or not the caller controls the value. From
 * these and `error` the component derives one of three states, which picks the colours of box and
 * label, and decides if the label is raised. If `isKeyboardInput` is false, the same box lies
 * inert inside a button.
 */
import { isOpenedByEnter } from '@platform/react_native/key_focus';
import { isTyping } from '@platform/react_native/keyboard';
import { type ReactNode, type Ref, useEffect, useId, useImperativeHandle, useRef, useState } from 'react';
import {
  type BlurEvent,
  type FocusEvent,
  type LayoutChangeEvent,
  Pressable,
  type StyleProp,
  Text,
  TextInput,
  type TextInputInstance,
  type TextInputProps,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';
import { partId } from '@/components/part_id';
import type { GlyphName } from '@/constants/glyphs';
import type { Theme } from '@/constants/preferences';
import { useFollowingState } from '@/hooks/use_following_state';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { textSized } from '@/theme/typography';
import { changeOpacity, fieldFrame } from '@/utils/theme/color';

export interface FloatingTextInputHandle {
  focus(): void;
  blur(): void;
  isFocused(): boolean;
}

/**
 * The omitted props have other targets here: styles go to the container, input or label by
 * separate props, `onPress` to the button and `onLayout` to the outer container.
 */
interface Props extends Omit<TextInputProps, 'ref' | 'style' | 'onPress' | 'onLayout'> {
  ref?: Ref<FloatingTextInputHandle>;
  theme: Theme;
  /**
   * If it is empty, no label is drawn, and the placeholder names the input for screen readers.
   */
  label?: string;
  /** A blank colours the field alone, when another one says what is wrong. */
  error?: string;
  errorIcon?: GlyphName;
  showErrorIcon?: boolean;
  /** Elements before the text, which may fill several lines. */
  chips?: readonly ReactNode[];
  /** An element after the text. */
  endAdornment?: ReactNode;
  /** If false, the field is a button that calls `onPress`, for values that are chosen elsewhere. */
  isKeyboardInput?: boolean;
  onPress?: () => void;
  /**
   * Used only with `multiline`. The input is made 20 lower than the box, so the default of 100
   * leaves 80 for the input.
   */
  multilineInputHeight?: number;
  containerStyle?: StyleProp<ViewStyle>;
  textInputStyle?: StyleProp<TextStyle>;
  labelTextStyle?: StyleProp<TextStyle>;
  onLayout?: (event: LayoutChangeEvent) => void;
}

/** A text field. Its label is inside while the field is empty, and otherwise on the field's border. */
export function FloatingTextInput({
  ref,
  theme,
  label = '',
  error,
  errorIcon = 'alert-outline',
  showErrorIcon = true,
  chips = [],
  endAdornment,
  isKeyboardInput = true,
  onPress,
  multilineInputHeight = 100,
  containerStyle,
  textInputStyle,
  labelTextStyle,
  onLayout,
  ...inputProps
}: Props) {
  // These are read but stay in `inputProps`, so that the input gets them as well.
  const { editable = true, multiline = false, placeholder, testID } = inputProps;
  const styles = getStyleSheet(theme);
  const errorId = useId();
  const input = useRef<TextInputInstance>(null);
  // `listeners` must be spread after `inputProps` on the input: they replace the caller's handlers
  // of the same names and call them in turn. In the other order, the label would miss the typing
  // and the focus.
  const { text, isFocused, ...listeners } = useText(inputProps);
  // Callers get these three methods instead of the input itself. While no input is mounted, the
  // first two do nothing and `isFocused` returns false.
  useImperativeHandle(ref, () => ({
    focus: () => input.current?.focus(),
    blur: () => input.current?.blur(),
    isFocused: () => input.current?.isFocused() ?? false,
  }));
  // Runs after the first render and then only when the error's text changes, so the same message
  // twice in a row doesn't move the focus again.
  useEffect(() => {
    // Whoever sends a form by keyboard goes on at its first fault.
    if (error?.trim() && isOpenedByEnter() && !isTyping()) input.current?.focus();
  }, [error]);

  // The focus wins over an error: a faulty field has the button colour while someone is in it, and
  // the error colour again after the blur. A blank error such as ' ' is truthy and gives 'Faulty',
  // while the `trim()` checks keep its text and row away.
  const state = isFocused ? 'Focused' : error ? 'Faulty' : 'Resting';
  const hasChips = chips.length > 0;
  // Chips count as content, because a label inside the box would lie over them. What remains is a
  // field without focus, text or chips.
  const isInUse = isFocused || text !== '' || hasChips;
  const height = multiline && { height: textSized(multilineInputHeight) };
  const box = (
    <View
      style={[
        styles.box,
        isInUse && styles.boxInUse,
        styles[`box${state}`],
        !editable && styles.readOnly,
        hasChips && styles.boxWithChips,
        height,
      ]}
    >
      {chips}
      <TextInput
        aria-describedby={error?.trim() ? errorId : undefined}
        aria-invalid={Boolean(error)}
        aria-label={label || placeholder}
        placeholderTextColor={changeOpacity(theme.centerChannelColor, 0.64)}
        {...inputProps}
        {...listeners}
        ref={input}
        style={[
          styles.input,
          hasChips && styles.inputAfterChips,
          multiline && { height: textSized(multilineInputHeight - 20) },
          textInputStyle,
        ]}
      />
      {endAdornment && <View style={styles.adornment}>{endAdornment}</View>}
    </View>
  );
  // A placeholder stands where the label would rest, so it raises the label too. The border stays
  // thin, as that depends on `isInUse` alone.
  const isRaised = isInUse || Boolean(placeholder);
  return (
    <View style={containerStyle} {...(onLayout && { onLayout })}>
      {isKeyboardInput ? (
        box
      ) : (
        <Pressable role="button" aria-label={`${label}: ${text}`} disabled={!editable} onPress={onPress}>
          <View inert>{box}</View>
        </Pressable>
      )}
      {Boolean(label) && (
        <Text
          aria-hidden
          numberOfLines={1}
          style={[
            styles.label,
            isRaised && styles.raisedLabel,
            text !== '' && styles.labelOfText,
            styles[`label${state}`],
            labelTextStyle,
          ]}
        >
          {label}
        </Text>
      )}
      {Boolean(error?.trim()) && (
        <View style={styles.errorRow}>
          {showErrorIcon && <GlimmarkIcon name={errorIcon} size={14} style={styles.errorIcon} />}
          <Text nativeID={errorId} role="alert" style={styles.errorText} testID={partId(testID, 'error')}>
            {error}
          </Text>
        </View>
      )}
    </View>
  );
}

/** Returns the field's text, even if the parent doesn't pass `value`, and whether the field has the focus. */
function useText({ value, defaultValue, onBlur, onChangeText, onFocus }: TextInputProps) {
  const [isFocused, setFocused] = useState(false);
  // `??` passes over null and undefined but keeps '', so an empty `value` counts as given and
  // `defaultValue` isn't used.
  const [typed, setTyped] = useFollowingState(value ?? defaultValue ?? '');
  // A given `value` wins over what was typed. If the parent turns down a change, the label
  // therefore goes by the parent's text.
  return {
    isFocused,
    text: value ?? typed,
    // Like the other two handlers, this one updates the state here first and then calls the
    // caller's handler, if there is one.
    onBlur(event: BlurEvent) {
      setFocused(false);
      onBlur?.(event);
    },
    onChangeText(text: string) {
      setTyped(text);
      onChangeText?.(text);
    },
    onFocus(event: FocusEvent) {
      setFocused(true);
      onFocus?.(event);
    },
  };
}

/** How far the raised label reaches above the field. */
const RISE = textSized(7);
/**
 * Shared by the input and the label, so that a resting label looks like text in the field.
 * `raisedLabel` overrides the size.
 */
const FONT = { fontFamily: 'OpenSans', fontSize: 16 } as const;

/**
 * The component builds the names `box…` and `label…` from its state, so Resting, Focused and
 * Faulty each need an entry in both groups. A box in use has a thicker border and is 2 higher to
 * make up for it: 50 - 2 * 1 and 52 - 2 * 2 both leave 48 inside.
 */
const getStyleSheet = makeStyleSheetFromTheme((theme) => {
  const faint = changeOpacity(theme.centerChannelColor, 0.64);
  const line = changeOpacity(theme.centerChannelColor, 0.16);
  return {
    box: {
      backgroundColor: theme.centerChannelBg,
      borderRadius: 4,
      borderWidth: 1,
      flexDirection: 'row',
      minHeight: 50,
    },
    boxInUse: { borderWidth: 2, minHeight: 52 },
    boxWithChips: { flexWrap: 'wrap', gap: 8, paddingHorizontal: 12, paddingVertical: 10 },
    boxResting: { borderColor: fieldFrame(theme.centerChannelColor) },
    boxFocused: { borderColor: theme.buttonBg },
    boxFaulty: { borderColor: theme.errorTextColor },
    readOnly: { backgroundColor: line },
    adornment: { alignSelf: 'center', marginRight: 16 },
    input: {
      ...FONT,
      color: theme.centerChannelColor,
      flex: 1,
      minWidth: 0,
      outlineStyle: 'none',
      paddingHorizontal: 16,
      paddingVertical: 12,
      textOverflow: 'ellipsis',
    },
    inputAfterChips: { minHeight: 32, minWidth: 96, paddingHorizontal: 4, paddingVertical: 0 },

    label: {
      ...FONT,
      left: 16,
      maxWidth: 315,
      pointerEvents: 'none',
      position: 'absolute',
      top: 12,
      transitionDuration: '100ms',
      transitionProperty: 'top, font-size',
      transitionTimingFunction: 'linear',
      zIndex: 10,
    },
    raisedLabel: {
      // The upper part is transparent, because the colour around the field isn't known.
      backgroundImage: `linear-gradient(transparent ${RISE}, ${theme.centerChannelBg} 0)`,
      fontSize: 10,
      paddingHorizontal: 4,
      top: `-${RISE}`,
    },
    labelOfText: { transitionDuration: '0ms' }, // or it would lie over a text that comes at once
    labelResting: { color: faint },
    labelFocused: { color: theme.buttonBg },
    labelFaulty: { color: theme.errorTextColor },

    errorRow: { flexDirection: 'row', gap: 4, paddingHorizontal: 16, paddingVertical: 5 },
    errorIcon: { color: theme.errorTextColor, lineHeight: 16 },
    errorText: { color: theme.errorTextColor, flexShrink: 1, fontFamily: 'OpenSans', fontSize: 12, lineHeight: 16 },
  };
});
