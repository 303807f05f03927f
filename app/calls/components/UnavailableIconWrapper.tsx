/*
 * Draws an icon and, if it is unavailable, a small cross over its upper right corner. The pale
 * colour comes last in the list of styles and so overrides a colour given in `style`.
 */
import { type StyleProp, type TextStyle, View } from 'react-native';
import type { GlyphName } from '@/constants/glyphs';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  name: GlyphName;
  size: number;
  style?: StyleProp<TextStyle>;
  unavailable: boolean;
}

/** An icon that turns pale and gets a red cross when `unavailable` is set. */
export function UnavailableIconWrapper({ name, size, style, unavailable }: Props) {
  const styles = getStyleSheet(useTheme());
  // The mark grows with the icon: a size of 24 gives a mark of 12.
  const markSize = size / 2;
  return (
    <View>
      <GlimmarkIcon name={name} size={size} style={[style, unavailable && styles.pale]} />
      {unavailable && (
        <View style={[styles.mark, { height: markSize, width: markSize }]}>
          <GlimmarkIcon name="close-circle" size={markSize} style={styles.cross} />
        </View>
      )}
    </View>
  );
}

/**
 * The mark lies outside the layout and sticks out by 2 at the top and right, so the icon doesn't
 * move when it appears.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonColor, centerChannelColor, dndIndicator }) => ({
  pale: { color: changeOpacity(buttonColor, 0.32) },
  mark: {
    alignItems: 'center',
    backgroundColor: centerChannelColor,
    borderRadius: 999,
    justifyContent: 'center',
    position: 'absolute',
    right: -2,
    top: -2,
  },
  cross: { color: dndIndicator },
}));
