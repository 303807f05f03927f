/*
 * Shows a spinner with an optional text below it. The spinner's colour is `themeColor` if given,
 * then `color`, then the theme's `buttonBg`.
 */
import { ActivityIndicator, type StyleProp, Text, type TextStyle, View, type ViewStyle } from 'react-native';
import type { Theme } from '@/constants/preferences';
import { useTheme } from '@/theme/theme_context';

interface Props {
  color?: string;
  /** A colour of the theme, used instead of `color`. */
  themeColor?: keyof Theme;
  size?: 'small' | 'large' | number;
  containerStyle?: StyleProp<ViewStyle>;
  /**
   * Also names the spinner for screen readers. An empty string counts as no text, and `Boolean`
   * keeps it from being rendered as a bare child.
   */
  footerText?: string;
  footerTextStyles?: StyleProp<TextStyle>;
  testID?: string;
}

export function Loading({ color, themeColor, size, containerStyle, footerText, footerTextStyles, testID }: Props) {
  const theme = useTheme();
  return (
    <View style={containerStyle} testID={testID}>
      <ActivityIndicator
        color={themeColor ? theme[themeColor] : (color ?? theme.buttonBg)}
        size={size}
        accessibilityLabel={footerText}
      />
      {Boolean(footerText) && <Text style={footerTextStyles}>{footerText}</Text>}
    </View>
  );
}
