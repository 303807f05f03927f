import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle, View, type ViewStyle } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

interface Props {
  message: string;
  drawing: ReactNode;
  style?: StyleProp<ViewStyle>;
  containerStyle?: StyleProp<ViewStyle>;
  textStyles?: StyleProp<TextStyle>;
}

/** A card that explains a gesture. It ignores touches, which reach what is below. */
export function TutorialSwipeLeft({ message, drawing, style, containerStyle, textStyles }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <View pointerEvents="none" style={[styles.layer, containerStyle]} testID="tutorial_swipe_left">
      <View style={[styles.card, style]}>
        {drawing}
        <Text style={[styles.message, textStyles]}>{message}</Text>
      </View>
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  layer: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
  card: {
    alignItems: 'center',
    backgroundColor: centerChannelBg,
    borderRadius: 8,
    justifyContent: 'center',
    minHeight: 161,
    padding: 16,
    width: 247,
  },
  message: {
    ...typography('Heading', 200),
    color: centerChannelColor,
    marginTop: 8,
    paddingHorizontal: 12,
    textAlign: 'center',
  },
}));
