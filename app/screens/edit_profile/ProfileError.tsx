/*
 * Shows an error as a tinted banner, with an alert icon beside the message. It takes the error in
 * whatever form it was caught and leaves the wording to `ErrorTextComponent`.
 */
import { View } from 'react-native';
import { ErrorTextComponent } from '@/components/form/ErrorTextComponent';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

export function ProfileError({ error }: { error: unknown }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.banner}>
      <GlimmarkIcon name="alert-outline" size={18} style={styles.glyph} />
      <ErrorTextComponent error={error} testID="edit_profile.error.text" textStyle={styles.text} />
    </View>
  );
}

/**
 * Both the background and the icon derive from `errorTextColor`, so they follow the theme
 * together. `flexShrink` lets a long message wrap within the row instead of pushing past its edge.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, errorTextColor }) => ({
  banner: {
    alignItems: 'center',
    backgroundColor: changeOpacity(errorTextColor, 0.08),
    flexDirection: 'row',
    gap: 8,
    justifyContent: 'center',
    paddingHorizontal: 20,
  },
  glyph: { color: errorTextColor },
  text: { ...typography('Body', 100, 'SemiBold'), color: centerChannelColor, flexShrink: 1 },
}));
