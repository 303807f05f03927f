/*
 * Turns a look into two flattened styles, one for the pressable and one for the label, then adds
 * the layout that lets the button grow. Both come from the shared style functions, with the
 * caller's styles merged on top. The label's final colour also colours the glyph, and the
 * background's height becomes a minimum height, so the render step depends on both results.
 */
import { type ReactNode, useMemo } from 'react';
import {
  type Insets,
  Pressable,
  type StyleProp,
  StyleSheet,
  Text,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';
import type { GlyphName } from '@/constants/glyphs';
import type { Theme } from '@/constants/preferences';
import { useTextScale } from '@/hooks/device';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { changeOpacity } from '@/utils/theme/color';
import {
  type ButtonEmphasis,
  type ButtonSize,
  type ButtonState,
  type ButtonType,
  buttonBackgroundStyle,
  buttonTextStyle,
} from './button_styles';
import { dimsOnPress } from './press_feedback';
import { TouchMargin } from './TouchMargin';

interface Props {
  theme: Theme;
  text: string;
  onPress: () => void;
  size?: ButtonSize;
  emphasis?: ButtonEmphasis;
  /** Only changes the look: a button of the type "disabled" can still be pressed. Set `disabled` to prevent that. */
  buttonType?: ButtonType;
  buttonState?: ButtonState;
  disabled?: boolean;
  iconName?: GlyphName;
  iconSize?: number;
  /** Is drawn instead of `iconName`. */
  iconComponent?: ReactNode;
  backgroundStyle?: StyleProp<ViewStyle>;
  buttonContainerStyle?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
  /**
   * Null or undefined adds no touch margin, while 0 still renders one.
   */
  hitSlop?: number | Insets | null;
  testID?: string;
}

/** The app's usual button. It grows instead of cutting off its label. */
export function Button({ text, onPress, disabled = false, buttonContainerStyle, hitSlop, testID, ...props }: Props) {
  // Above a scale of 1 the height of the chosen size no longer counts: the minimum is 40 for each
  // size, and the label may be hyphenated.
  const hasLargeText = useTextScale() > 1;
  const background = useBackground(props, { disabled });
  const label = useLabel(props);
  const { iconName, iconSize, iconComponent } = props;
  const glyph = iconName && (
    <GlimmarkIcon name={iconName} size={iconSize} color={String(label.color)} style={styles.glyph} />
  );
  // The order in the style arrays matters. `usual` and `large` follow the background so that
  // `height: 'auto'` beats its fixed height: with size "lg", 48 becomes the minimum and a second
  // line can add to it.
  return (
    <View style={buttonContainerStyle}>
      <Pressable
        role="button"
        disabled={disabled}
        onPress={onPress}
        style={dimsOnPress([
          background,
          hasLargeText ? styles.large : [styles.usual, { minHeight: background.height }],
        ])}
        testID={testID}
      >
        {hitSlop != null && <TouchMargin size={hitSlop} />}
        <View style={[styles.content, { minHeight: iconSize }]}>
          {iconComponent ?? glyph}
          <Text style={[label, styles.label, hasLargeText ? styles.largeLabel : styles.usualLabel]}>{text}</Text>
        </View>
      </Pressable>
    </View>
  );
}

type Look = Pick<Props, 'theme' | 'size' | 'emphasis' | 'buttonType' | 'buttonState' | 'backgroundStyle' | 'textStyle'>;

function useBackground(
  { theme, size, emphasis, buttonType, buttonState, backgroundStyle }: Look,
  { disabled }: { disabled: boolean },
) {
  // A style object created anew on each render defeats this memo, so callers should pass stable
  // ones.
  return useMemo(() => {
    const own = buttonBackgroundStyle(theme, { size, emphasis, type: buttonType, state: buttonState });
    // The caller's style comes last and wins, also for the height and for the colour that is faded
    // below.
    const style = flatten<ViewStyle>([own, backgroundStyle]);
    const { backgroundColor } = style;
    if (!disabled || typeof backgroundColor !== 'string' || backgroundColor === 'transparent') return style;
    // Fades the background alone; border and label keep their colours. Denim's default becomes
    // rgba(28, 88, 217, 0.4).
    return { ...style, backgroundColor: changeOpacity(backgroundColor, 0.4) };
  }, [theme, size, emphasis, buttonType, buttonState, backgroundStyle, disabled]);
}

const useLabel = ({ theme, size, emphasis, buttonType, textStyle }: Look) =>
  useMemo(
    () => flatten<TextStyle>([buttonTextStyle(theme, { size, emphasis, type: buttonType }), textStyle]),
    [theme, size, emphasis, buttonType, textStyle],
  );

/**
 * `StyleSheet.flatten` gives undefined for an empty style, and the callers read fields of the
 * result.
 */
const flatten = <Style extends ViewStyle>(style: StyleProp<Style>) => (StyleSheet.flatten(style) ?? {}) as Style;

const styles = StyleSheet.create({
  content: { alignItems: 'center', flexDirection: 'row', maxWidth: '100%' },
  glyph: { marginRight: 7 },
  label: { flexShrink: 1, lineHeight: '1.25em', minWidth: 0, textAlign: 'center' },
  // Has its padding around the label, so that the height is that of the button's size as long as the label fits.
  usual: { height: 'auto', paddingVertical: 0 },
  usualLabel: { marginVertical: -1 },
  large: { height: 'auto', minHeight: 40 },
  largeLabel: { hyphens: 'auto' },
});
