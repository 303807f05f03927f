/*
 * Renders one line with an alert icon and a text in the same theme colour. The caller passes a
 * finished text and decides whether the line is shown.
 */
import { Text, View } from 'react-native';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

/** Says below a server's row why the server can't be used. */
export function Warning({ text }: { text: string }) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  return (
    <View style={styles.line}>
      <GlimmarkIcon name="alert-outline" size={14.4} color={theme.dndIndicator} />
      <Text style={styles.text}>{text}</Text>
    </View>
  );
}

/**
 * `flexShrink` lets a long text wrap beside the icon. The negative `top` shifts the line up
 * without moving its neighbours.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ dndIndicator }) => ({
  line: { alignItems: 'center', flexDirection: 'row', marginBottom: 12, top: -4 },
  text: { ...typography('Body', 75), color: dndIndicator, flexShrink: 1, marginLeft: 5 },
}));
