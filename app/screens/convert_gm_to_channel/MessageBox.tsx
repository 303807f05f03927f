import { Text, View } from 'react-native';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  header: string;
  body: string;
  type?: 'danger';
}

/** A warning in a tinted box. */
export function MessageBox({ header, body, type }: Props) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const tint = type === 'danger' ? theme.dndIndicator : theme.sidebarTextActiveBorder;
  return (
    <View style={[styles.box, { backgroundColor: changeOpacity(tint, 0.08), borderColor: changeOpacity(tint, 0.16) }]}>
      <View style={[styles.circle, { borderColor: tint }]}>
        <GlimmarkIcon name="exclamation-thick" size={14} color={tint} />
      </View>
      <View style={styles.texts}>
        <Text style={styles.header}>{header}</Text>
        <Text style={styles.body}>{body}</Text>
      </View>
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  box: { borderRadius: 8, borderWidth: 1, flexDirection: 'row', gap: 12, padding: 16 },
  circle: { alignItems: 'center', borderRadius: 11, borderWidth: 2, height: 22, justifyContent: 'center', width: 22 },
  texts: { flex: 1, gap: 8 },
  header: { ...typography('Body', 100, 'SemiBold'), color: centerChannelColor },
  body: { ...typography('Body', 100), color: centerChannelColor },
}));
