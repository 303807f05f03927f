import { Text, View } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/color';

export interface FooterProps {
  disabled?: boolean;
  /** Shown only while the field is disabled. */
  disabledText?: string;
  helpText?: string;
  errorText?: string;
}

/** What stands below a form's field. Its field names it as its description. */
export function Footer({ id, disabled, disabledText, helpText, errorText }: FooterProps & { id: string }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View nativeID={id} style={styles.notes}>
      {disabled && Boolean(disabledText) && <Text style={styles.help}>{disabledText}</Text>}
      {Boolean(helpText) && <Text style={styles.help}>{helpText}</Text>}
      {Boolean(errorText) && (
        <Text role="alert" style={styles.error}>
          {errorText}
        </Text>
      )}
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, errorTextColor }) => {
  const note = { ...typography('Body', 75), marginTop: 4 };
  return {
    notes: { marginBottom: 12 },
    help: { ...note, color: changeOpacity(centerChannelColor, 0.64) },
    error: { ...note, color: errorTextColor },
  };
});
