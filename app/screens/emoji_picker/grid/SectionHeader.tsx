/*
 * Draws the title of a section, which sticks to the top of the list while its rows scroll by.
 */
import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { quietText } from '@/utils/theme/color';
import { SECTION_HEADER_HEIGHT, type Section } from './sections';

export function SectionHeader({ section }: { section: Section }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.header}>
      <FormattedText {...section.message} numberOfLines={1} role="heading" aria-level={2} style={styles.title} />
    </View>
  );
}

/**
 * The background must be opaque, as rows pass beneath a stuck header. The height is the one that
 * the layout adds up, so a different one here would shift the rows from their computed offsets.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  header: { backgroundColor: centerChannelBg, height: SECTION_HEADER_HEIGHT, justifyContent: 'center' },
  title: {
    ...typography('Heading', 75, 'SemiBold'),
    color: quietText(centerChannelColor),
    textTransform: 'uppercase',
  },
}));
