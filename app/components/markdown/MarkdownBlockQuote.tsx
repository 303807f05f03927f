/*
 * Sets a quotation mark beside quoted content, in a row that `direction` can turn round.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View } from 'react-native';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';

export const MarkdownBlockQuote = ({
  direction,
  iconStyle,
  children,
}: {
  /** On which side the mark stands. */
  direction?: 'ltr' | 'rtl';
  /**
   * Applied after the icon's own style, so it can override the width of 20.
   */
  iconStyle?: StyleProp<TextStyle>;
  children: ReactNode;
}) => (
  <View dir={direction} style={styles.quote}>
    <GlimmarkIcon name="format-quote-open" size={20} style={[styles.icon, iconStyle]} />
    <View style={styles.content}>{children}</View>
  </View>
);

/**
 * `flex: 1` gives the content the width that icon and gap leave, so long text wraps beside the
 * mark.
 */
const styles = StyleSheet.create({
  quote: { alignItems: 'flex-start', flexDirection: 'row', gap: 3 },
  icon: { width: 20 },
  content: { flex: 1 },
});
