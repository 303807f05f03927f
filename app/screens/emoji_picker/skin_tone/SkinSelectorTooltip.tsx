/*
 * Lays out the words of the tooltip that introduces the default skin tone, with a button to close
 * it. It keeps no state: `onClose` goes straight to the button, and the caller has to hide the
 * tooltip.
 */
import { StyleSheet, View } from 'react-native';
import { CloseButton } from '@/components/CloseButton';
import { FormattedText } from '@/components/formatted/FormattedText';
import { Preferences } from '@/constants';
import { t } from '@/i18n/messages';
import { typography } from '@/theme/typography';

/** A dark text colour, because tooltips are white in every theme. */
const color = Preferences.THEMES.denim.centerChannelColor;

export const SkinSelectorTooltip = ({ onClose }: { onClose: () => void }) => (
  <View style={styles.tooltip}>
    <View style={styles.titleLine}>
      <FormattedText
        defaultMessage="Choose your default skin tone"
        id={t('skintone_selector.tooltip.title')}
        style={styles.title}
      />
      <CloseButton color={color} onPress={onClose} size={18} />
    </View>
    <FormattedText
      defaultMessage="You can now choose the skin tone you prefer to use for your emojis."
      id={t('skintone_selector.tooltip.description')}
      style={styles.description}
    />
  </View>
);

/**
 * The title takes the width that the close button leaves, so a long translation wraps instead of
 * pushing the button out.
 */
const styles = StyleSheet.create({
  tooltip: { gap: 8, padding: 24 },
  titleLine: { alignItems: 'center', flexDirection: 'row', gap: 12 },
  title: { ...typography('Body', 200, 'SemiBold'), color, flex: 1 },
  description: { ...typography('Body', 200, 'Regular'), color },
});
