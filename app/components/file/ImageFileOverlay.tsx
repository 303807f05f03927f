import { PixelRatio, StyleSheet, Text, View } from 'react-native';
import { useIsTablet } from '@/hooks/device';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

const FONT_SIZE = 24;

/** Covers the last thumbnail of a row, and says how many more pictures there are. */
export function ImageFileOverlay({ value }: { value: number }) {
  const { sidebarHeaderTextColor: color } = useTheme();
  const fontSize = Math.round(PixelRatio.roundToNearestPixel(useIsTablet() ? FONT_SIZE * PixelRatio.get() : FONT_SIZE));
  return (
    <View style={styles.cover}>
      <Text style={[styles.text, { color, fontSize, lineHeight: fontSize }]}>{`+${value}`}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  cover: {
    alignItems: 'center',
    backgroundColor: 'rgba(0, 0, 0, 0.6)',
    borderRadius: 5,
    inset: 0,
    justifyContent: 'center',
    position: 'absolute',
  },
  text: typography('Body', 100),
});
