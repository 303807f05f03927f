import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View } from 'react-native';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';

export const MarkdownBlockQuote = ({
  iconStyle,
  children,
}: {
  iconStyle?: StyleProp<TextStyle>;
  children: ReactNode;
}) => (
  <View style={styles.quote}>
    <GlimmarkIcon name="format-quote-open" size={20} style={[styles.icon, iconStyle]} />
    <View style={styles.content}>{children}</View>
  </View>
);

const styles = StyleSheet.create({
  quote: { alignItems: 'flex-start', flexDirection: 'row' },
  icon: { width: 23 },
  content: { flex: 1 },
});
