/*
 * Draws two translated messages one below the other in the theme's `centerChannelColor`, the
 * second faded to 0.6 opacity. The first has the header role, so that a screen reader announces it
 * as a heading, and the bottom margins keep both texts apart from what follows.
 */
import { StyleSheet } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { useTheme } from '@/theme/theme_context';
import { largeTitle, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Message {
  id: string;
  defaultMessage: string;
}

/** A screen's title, with a text that says what to do. */
export function SignInHeading({ title, text }: { title: Message; text: Message }) {
  const { centerChannelColor } = useTheme();
  return (
    <>
      <FormattedText {...title} accessibilityRole="header" style={[styles.title, { color: centerChannelColor }]} />
      <FormattedText {...text} style={[styles.text, { color: changeOpacity(centerChannelColor, 0.6) }]} />
    </>
  );
}

const styles = StyleSheet.create({
  title: { ...largeTitle, marginBottom: 12 },
  text: { ...typography('Body', 200), marginBottom: 32 },
});
