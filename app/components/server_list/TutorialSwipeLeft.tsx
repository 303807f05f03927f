/*
 * Draws a themed card with a hand picture and a message, centred over whatever contains it. The
 * outer layer fills its parent, so the card takes no room in the layout around it. The caller's
 * `style` comes after the card's own and can override it, for example to move the card away from
 * the centre.
 */
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { SwipeLeftHand } from './SwipeLeftHand';

/**
 * The card takes its height from here, so code that places the card by this number stays in step
 * with it.
 */
export const CARD_HEIGHT = 136;

/** The card that explains a swipe. Touches go through it. */
export function TutorialSwipeLeft({ message, style }: { message: string; style?: StyleProp<ViewStyle> }) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  return (
    <View pointerEvents="none" style={styles.layer}>
      <View style={[styles.card, style]}>
        <SwipeLeftHand fillColor={theme.centerChannelColor} />
        <Text style={styles.message}>{message}</Text>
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
    height: CARD_HEIGHT,
    justifyContent: 'center',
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
