/*
 * Draws a text field with buttons around it that depend on its state: one to clear while there is
 * a text, and one to cancel while the focus is anywhere in the bar. `useSearchText` holds the
 * text, and typing, clearing and cancelling all change it through one function that also tells the
 * owner. The owner can do the same through `ref`. The platform decides where the button to cancel
 * stands and how the icons look.
 */
import { keepsFocus } from '@platform/react_native/keeps_focus';
import { Platform } from '@platform/react_native/platform';
import { type FocusEvent, type Ref, useImperativeHandle, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import {
  ActivityIndicator,
  type BlurEvent,
  Keyboard,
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
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import type { GlyphName } from '@/constants/glyphs';
import { SEARCH_INPUT_HEIGHT } from '@/constants/view';
import { useFollowingState } from '@/hooks/use_following_state';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

export interface SearchBarHandle {
  focus(): void;
  blur(): void;
  clear(): void;
  /**
   * Unlike `clear`, it also closes the keyboard and calls `onCancel` instead of `onClear`.
   */
  cancel(): void;
  setCaretPosition(start: number, end: number): void;
}

/**
 * The arrow takes only `color`. `buttonTextStyle` has an effect on an iPhone, where the button is
 * a text.
 */
interface CancelLook {
  color?: string;
  buttonTextStyle?: StyleProp<TextStyle>;
}

/**
 * Other props of a `TextInput` are passed on to the field. `style` is left out because the bar,
 * the field with its icons and the input each have a style of their own.
 */
export interface SearchBarProps extends Omit<TextInputProps, 'ref' | 'style'> {
  ref?: Ref<SearchBarHandle>;
  /** Is called after `onChangeText('')`. The same applies to `onCancel`. */
  onClear?: () => void;
  onCancel?: () => void;
  showLoading?: boolean;
  /**
   * Can be seen only on an iPhone. Elsewhere it is what screen readers call the arrow. Without it,
   * the translated "Cancel" is used.
   */
  cancelButtonTitle?: string;
  cancelButtonProps?: CancelLook;
  clearIconColor?: string;
  searchIconColor?: string;
  containerStyle?: StyleProp<ViewStyle>;
  inputContainerStyle?: StyleProp<ViewStyle>;
  inputStyle?: StyleProp<TextStyle>;
}

const isIPhone = Platform.OS === 'ios';

/**
 * A search field. While it has the focus it also has a button to cancel: an arrow instead of the magnifying glass, or
 * on an iPhone a button beside the field.
 */
export function SearchBar({
  testID,
  showLoading = false,
  cancelButtonTitle,
  cancelButtonProps,
  clearIconColor,
  searchIconColor,
  selectionColor,
  containerStyle,
  inputContainerStyle,
  inputStyle,
  ...props
}: SearchBarProps) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // Is about the whole bar and not just the input, so the button to cancel stays when the focus
  // moves to it by keyboard.
  const [isInUse, setInUse] = useState(false);
  const { focus, clear, cancel, ...fieldProps } = useSearchText(props);

  const placeholder = formatMessage({ id: t('search_bar.search'), defaultMessage: 'Search' });
  const cancelProps = {
    label: cancelButtonTitle ?? formatMessage({ id: t('mobile.post.cancel'), defaultMessage: 'Cancel' }),
    onPress: cancel,
    testID: partId(testID, 'search.cancel.button'),
  };
  // Focus events of the parts bubble up to the bar, so one pair of handlers is enough. Of the
  // props of the input, those before `fieldProps` can be replaced by the owner and those after it
  // can't. The magnifying glass is hidden from screen readers and the Tab key, because it only
  // leads to the field, which they reach anyway.
  return (
    <View
      onBlur={(event) => leaves(event) && setInUse(false)}
      onFocus={() => setInUse(true)}
      style={[styles.bar, containerStyle]}
    >
      <View style={[styles.field, inputContainerStyle]}>
        {isInUse && !isIPhone ? (
          <FieldButton {...cancelProps} name="arrow-left" size={24} color={cancelButtonProps?.color} />
        ) : (
          <Pressable aria-hidden onPress={focus} tabIndex={-1}>
            <TouchMargin size={10} />
            <GlimmarkIcon name="magnify" size={24} color={shade(searchIconColor ?? theme.centerChannelColor)} />
          </Pressable>
        )}
        <TextInput
          aria-label={props.placeholder ?? placeholder}
          placeholder={placeholder}
          placeholderTextColor={shade(theme.centerChannelColor)}
          role="searchbox"
          {...fieldProps}
          returnKeyType="search"
          style={[styles.input, selectionColor != null && { caretColor: selectionColor }, inputStyle]}
          testID={partId(testID, 'search.input')}
        />
        {showLoading && <ActivityIndicator color={shade(theme.centerChannelColor)} />}
        {Boolean(fieldProps.value) && (
          <FieldButton
            name={isIPhone ? 'close-circle' : 'close'}
            size={isIPhone ? 18 : 24}
            color={clearIconColor}
            label={formatMessage({ id: t('search_bar.clear'), defaultMessage: 'Clear' })}
            onPress={() => {
              focus(); // before `clear`, because `onClear` may close the keyboard
              clear();
            }}
            testID={partId(testID, 'search.clear.button')}
          />
        )}
      </View>
      {isInUse && isIPhone && <CancelButton {...cancelProps} {...cancelButtonProps} />}
    </View>
  );
}

type FieldProps = Omit<TextInputProps, 'ref' | 'style'> & Pick<SearchBarProps, 'ref' | 'onClear' | 'onCancel'>;

/** Manages the field's text and the functions of `ref`. */
function useSearchText({ ref, value, defaultValue, onChangeText, onClear, onCancel, ...fieldProps }: FieldProps) {
  const input = useRef<TextInputInstance>(null);
  // A `defaultValue` that isn't empty goes before `value`: with "a" and "b", the field begins with
  // "a". An empty one gives way to `value`.
  const [text, setText] = useFollowingState(defaultValue || value || '');
  // Every change goes through here, so the text on screen and what the owner knows stay the same.
  const change = (next: string) => {
    setText(next);
    onChangeText?.(next);
  };
  const focus = () => input.current?.focus();
  // Leaves the focus as it is. The button in the bar therefore sets it first by itself.
  const clear = () => {
    change('');
    onClear?.();
  };
  const cancel = () => {
    // Takes the focus from the field. The bar then notices the blur and hides the button to
    // cancel.
    Keyboard.dismiss();
    change('');
    onCancel?.();
  };
  // Has no list of dependencies, so the functions are renewed with each render and call the
  // owner's latest callbacks.
  useImperativeHandle(ref, () => ({
    focus,
    clear,
    cancel,
    blur: () => input.current?.blur(),
    setCaretPosition(start, end) {
      // `setSelectionRange` belongs to the browser's input element, which the type of the ref
      // doesn't promise. Before the field is there, nothing happens. With `start` equal to `end`
      // the caret is placed, otherwise the text between them is selected: 2 and 4 select two
      // characters.
      if (input.current instanceof HTMLInputElement) input.current.setSelectionRange(start, end);
    },
  }));
  // `onChangeText` is the function from above, which calls the owner's. Passing on the owner's own
  // would leave the state behind what is typed.
  return { ...fieldProps, ref: input, value: text, onChangeText: change, focus, clear, cancel };
}

interface ButtonProps {
  label: string;
  onPress: () => void;
  color?: string;
  testID?: string;
}

/**
 * The order of the styles matters: a color in `buttonTextStyle` wins over `color`, and that over
 * the theme's.
 */
function CancelButton({ label, onPress, color, buttonTextStyle, testID }: ButtonProps & CancelLook) {
  const styles = getStyleSheet(useTheme());
  return (
    <View {...keepsFocus}>
      <Pressable role="button" onPress={onPress} style={dimsOnPress(styles.cancel)} testID={testID}>
        <TouchMargin size={CANCEL_MARGIN} />
        <Text style={[styles.cancelText, color && { color }, buttonTextStyle]}>{label}</Text>
      </Pressable>
    </View>
  );
}

/**
 * Has only an icon to show, so `label` is its name for screen readers.
 */
function FieldButton({ name, size, color, label, onPress, testID }: ButtonProps & { name: GlyphName; size: number }) {
  const { centerChannelColor } = useTheme();
  return (
    <View {...keepsFocus}>
      <Pressable role="button" aria-label={label} onPress={onPress} style={dimsOnPress()} testID={testID}>
        <TouchMargin size={10} />
        <GlimmarkIcon name={name} size={size} color={shade(color ?? centerChannelColor)} />
      </Pressable>
    </View>
  );
}

const CANCEL_MARGIN = { bottom: 12, left: 12, right: 16, top: 12 };

/**
 * Applies to the owner's colors too, so an icon is paler than the color that was passed.
 */
const shade = (color: string) => changeOpacity(color, isIPhone ? 0.72 : 0.56);

/** Whether the focus moves out of the search bar, and not just to another part of it. */
function leaves(event: BlurEvent) {
  // `relatedTarget` is the element that gets the focus. It is null if none does, as when the
  // keyboard is dismissed. `contains(null)` is false, so that counts as leaving.
  const { currentTarget, relatedTarget } = event as unknown as FocusEvent;
  return !currentTarget.contains(relatedTarget);
}

/**
 * `minWidth: 0` lets the input get narrower than its natural width, so the icons and the button
 * beside the field keep their room. The field has a least height and no fixed one, so it can grow
 * with its content.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  bar: { alignItems: 'center', flexDirection: 'row' },
  field: {
    alignItems: 'center',
    backgroundColor: changeOpacity(centerChannelColor, 0.12),
    borderRadius: 8,
    flex: 1,
    flexDirection: 'row',
    gap: 8,
    minHeight: textSized(SEARCH_INPUT_HEIGHT),
    paddingHorizontal: 8,
  },
  input: {
    ...typography('Body', 200, 'Regular'),
    alignSelf: 'stretch',
    caretColor: centerChannelColor,
    color: centerChannelColor,
    flex: 1,
    minWidth: 0,
    outlineStyle: 'none',
  },
  cancel: { marginLeft: 12 },
  cancelText: { ...typography('Body', 100, 'Regular'), color: changeOpacity(centerChannelColor, 0.72) },
}));
