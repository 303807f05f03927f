/*
 * Turns a priority into a small coloured chip with an icon and a translated word. Two labels get
 * past the check at the top; from there the label itself is the key to the icon, the text and the
 * background, so nothing else branches on it.
 */
import { StyleSheet, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { PostPriorityColors, PostPriorityType } from '@/constants/post';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { typography } from '@/theme/typography';
import { colouredText } from '@/utils/theme/color';

/** Draws nothing for the standard priority. */
export function PostPriorityLabel({ label }: { label: string }) {
  // Besides hiding other labels, this narrows the string to the keys that LABELS and styles share.
  // A further priority needs an entry in both objects as well as a condition here.
  if (label !== PostPriorityType.URGENT && label !== PostPriorityType.IMPORTANT) return null;
  const { glyph, text } = LABELS[label];
  return (
    <View style={[styles.label, styles[label]]} testID={`${label}_post_priority_label`}>
      <GlimmarkIcon name={glyph} size={12} style={styles.glyph} />
      <FormattedText {...text} style={styles.text} />
    </View>
  );
}

const LABELS = {
  urgent: { glyph: 'alert-outline', text: { id: t('post_priority.label.urgent'), defaultMessage: 'URGENT' } },
  important: {
    glyph: 'alert-circle-outline',
    text: { id: t('post_priority.label.important'), defaultMessage: 'IMPORTANT' },
  },
} as const;

const styles = StyleSheet.create({
  label: {
    alignItems: 'center',
    alignSelf: 'flex-start',
    borderRadius: 4,
    flexDirection: 'row',
    gap: 4,
    paddingHorizontal: 4,
  },
  urgent: { backgroundColor: colouredText(PostPriorityColors.URGENT, '#000') },
  important: { backgroundColor: colouredText(PostPriorityColors.IMPORTANT, '#000') },
  glyph: { color: '#fff' },
  text: { ...typography('Body', 25, 'SemiBold'), color: '#fff' },
});
