/*
 * The content of the hint about long presses: a drawing, a sentence and a button to close it. It
 * holds no state, so whoever shows it must hide it on `onClose`.
 */
import { StyleSheet, View } from 'react-native';
import { CloseButton } from '@/components/CloseButton';
import { FormattedText } from '@/components/formatted/FormattedText';
import { LongPressIllustration } from '@/components/tutorial/LongPressIllustration';
import { Preferences } from '@/constants';
import { t } from '@/i18n/messages';
import { typography } from '@/theme/typography';

/** A dark text colour, because tooltips are white in every theme. */
const color = Preferences.THEMES.denim.centerChannelColor;

export const DraftTooltip = ({ onClose }: { onClose: () => void }) => (
  <View style={styles.tooltip}>
    <LongPressIllustration width={68} height={69} />
    <FormattedText
      id={t('draft.tooltip.description')}
      defaultMessage="Long-press on an item to see draft actions"
      style={styles.text}
    />
    <View style={styles.close}>
      <CloseButton color={color} onPress={onClose} size={18} />
    </View>
  </View>
);

/**
 * The padding leaves 247 - 2 * 20 = 207 for the text. The close button is placed absolutely, so it
 * doesn't push the drawing out of the centre.
 */
const styles = StyleSheet.create({
  tooltip: { alignItems: 'center', gap: 8, minHeight: 160, padding: 20, width: 247 },
  text: { ...typography('Body', 200, 'SemiBold'), color, textAlign: 'center' },
  close: { position: 'absolute', right: 16, top: 16 },
});
