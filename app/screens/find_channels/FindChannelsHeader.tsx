/*
 * Draws the title of a section of the list as a level-two heading for screen readers, in upper
 * case and in the theme's colours.
 */
import { Text, View } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

export function FindChannelsHeader({ sectionName }: { sectionName: string }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View role="heading" aria-level={2} style={styles.header}>
      <Text style={styles.text}>{sectionName.toUpperCase()}</Text>
    </View>
  );
}

/**
 * The background is filled because `ResultList` pins this header: rows scrolling beneath it would
 * otherwise show through the text.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  header: { backgroundColor: centerChannelBg, paddingBottom: 8, paddingLeft: 2, paddingTop: 12 },
  text: { ...typography('Heading', 75, 'SemiBold'), color: changeOpacity(centerChannelColor, 0.64), textAlign: 'left' },
}));
