import { Text, View } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  title: string;
  subtitle?: string;
}

export function NavigationHeaderLargeTitle({ title, subtitle }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.titles}>
      <Text numberOfLines={1} role="heading" style={styles.title} testID="navigation.large_header.title">
        {title}
      </Text>
      {Boolean(subtitle) && (
        <Text numberOfLines={1} style={styles.subtitle} testID="navigation.large_header.subtitle">
          {subtitle}
        </Text>
      )}
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarBg, sidebarHeaderTextColor }) => ({
  titles: { backgroundColor: sidebarBg, flex: 1, paddingHorizontal: 20 },
  title: {
    ...typography('Heading', 800),
    color: sidebarHeaderTextColor,
    fontSize: 'min(2rem, 11vw)', // grows with the chosen text size while it fits a phone's width
    // The padding keeps what stands above or below the heading font's line, such as Persian letters.
    marginVertical: -4,
    paddingVertical: 4,
  },
  subtitle: { ...typography('Heading', 200, 'Regular'), color: changeOpacity(sidebarHeaderTextColor, 0.8) },
}));
