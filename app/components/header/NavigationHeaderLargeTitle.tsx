/*
 * Shows the large title and, if there is one, a subtitle, each on one line. A hook measures each
 * text and supplies its font size, which stands after the typography in the style array and so
 * replaces the size given there.
 */
import { Text, View } from 'react-native';
import { useFittingSize } from '@/hooks/use_fitting_size';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  title: string;
  /**
   * Left out and empty are the same: no second line is drawn.
   */
  subtitle?: string;
}

export function NavigationHeaderLargeTitle({ title, subtitle = '' }: Props) {
  const styles = getStyleSheet(useTheme());
  const [titleRef, titleSize] = useFittingSize(title, 32, MARGIN);
  // Runs for an empty subtitle too, because hooks need the same order on each render. Its ref then
  // has no element.
  const [subtitleRef, subtitleSize] = useFittingSize(subtitle, 16, MARGIN);
  return (
    <View style={styles.titles}>
      <Text
        ref={titleRef}
        numberOfLines={1}
        role="heading"
        style={[styles.title, { fontSize: titleSize }]}
        testID="navigation.large_header.title"
      >
        {title}
      </Text>
      {Boolean(subtitle) && (
        <Text
          ref={subtitleRef}
          numberOfLines={1}
          style={[styles.subtitle, { fontSize: subtitleSize }]}
          testID="navigation.large_header.subtitle"
        >
          {subtitle}
        </Text>
      )}
    </View>
  );
}

/**
 * Serves both as the padding at the sides and as the margin given to the size hook. The two must
 * agree, or the text would be fitted to a width that it doesn't have.
 */
const MARGIN = 20;

/**
 * `flex: 1` fills the height that the parent sets, so the background covers the whole block and
 * not just the lines of text.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ sidebarBg, sidebarHeaderTextColor }) => ({
  titles: { backgroundColor: sidebarBg, flex: 1, paddingHorizontal: MARGIN },
  title: {
    ...typography('Heading', 800),
    color: sidebarHeaderTextColor,
    // The padding keeps what stands above or below the heading font's line, such as Persian letters.
    marginVertical: -4,
    paddingVertical: 4,
  },
  subtitle: { ...typography('Heading', 200, 'Regular'), color: changeOpacity(sidebarHeaderTextColor, 0.8) },
}));
