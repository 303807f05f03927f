import { type StyleProp, View, type ViewStyle } from 'react-native';
import { FileIcon } from '@/components/file/FileIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { Size } from '@/utils/file/images';
import { changeOpacity } from '@/utils/theme/color';
import { pictureBox } from './GalleryPicture';

/** Is drawn in place of an image that can't be shown, and has the same size. */
export function BrokenPicture({ size, style }: { size: Size; style?: StyleProp<ViewStyle> }) {
  const styles = getStyles(useTheme());
  if (!size.width || !size.height) return null;
  return (
    <View style={[styles.box, pictureBox(size), style]} testID="broken-picture">
      <View style={styles.glyph}>
        <FileIcon failed backgroundColor="transparent" />
      </View>
    </View>
  );
}

const getStyles = makeStyleSheetFromTheme((theme) => ({
  box: {
    borderColor: changeOpacity(theme.centerChannelColor, 0.2),
    borderRadius: 3,
    borderWidth: 1,
    overflow: 'hidden',
  },
  glyph: { alignItems: 'center', inset: 0, justifyContent: 'center', position: 'absolute' },
}));
