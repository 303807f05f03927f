/*
 * Paints a band 40 high in the header's colour and on it a panel in the content's colour. The
 * panel's upper corners have a radius of 12, and the band shows through outside them.
 */
import { View } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';

/** Gives the content below a header rounded upper corners. */
export function RoundedHeaderContext() {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.band}>
      <View style={styles.content} />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, sidebarBg }) => ({
  band: { backgroundColor: sidebarBg, height: 40, left: 0, position: 'absolute', right: 0, top: 0 },
  content: { backgroundColor: centerChannelBg, borderTopLeftRadius: 12, borderTopRightRadius: 12, flex: 1 },
}));
