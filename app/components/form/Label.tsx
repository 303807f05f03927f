/*
 * Draws a field's label with a mark after it: a faint "(optional)", translated, or an asterisk in
 * the error colour. The asterisk is hidden from screen readers, so a field has to say by itself
 * that it is required.
 */
import { Text } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { partId } from '@/components/part_id';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  label: string;
  /**
   * Leaving it out means that the field is required, and the asterisk is drawn.
   */
  optional?: boolean;
  testID?: string;
}

/** The label of a form's field. It says if the field is optional. */
export function Label({ label, optional = false, testID }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <Text style={styles.label} testID={partId(testID, 'label')}>
      {label}
      {optional ? (
        <Text style={styles.optional}>
          {' '}
          <FormattedText id={t('channel_modal.optional')} defaultMessage="(optional)" />
        </Text>
      ) : (
        <Text aria-hidden style={styles.asterisk}>
          {' *'}
        </Text>
      )}
    </Text>
  );
}

/**
 * The marks are nested in the label's text and inherit its font, so they only set what differs.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, errorTextColor }) => ({
  label: { ...typography('Body', 100, 'SemiBold'), color: centerChannelColor, marginBottom: 8 },
  optional: { color: changeOpacity(centerChannelColor, 0.5), fontWeight: '400' },
  asterisk: { color: errorTextColor },
}));
