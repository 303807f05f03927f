/*
 * Draws up to three notes below a field, in a fixed order: why it is disabled, the help and the
 * error. The container is there even when no note is, so the id that the field refers to exists in
 * any case. Each note is Markdown, drawn by `FormText`.
 */
import { type TextStyle, View } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { FormText } from './FormText';

export interface FooterProps {
  disabled?: boolean;
  /** Is shown only while the field is disabled. */
  disabledText?: string;
  /**
   * This and the other texts are left out when empty, together with their margin.
   */
  helpText?: string;
  errorText?: string;
}

/** The notes below a form's field. The field refers to them by `id` in `aria-describedby`. */
export function Footer({ id, disabled, disabledText, helpText, errorText }: FooterProps & { id: string }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View nativeID={id} style={styles.notes}>
      {disabled && disabledText ? <Note style={styles.help} text={disabledText} /> : null}
      {helpText ? <Note style={styles.help} text={helpText} /> : null}
      {errorText ? <Note role="alert" style={styles.error} text={errorText} /> : null}
    </View>
  );
}

/**
 * Only the error passes a `role`, so that screen readers announce it when it appears; the other
 * notes are read with the field.
 */
function Note({ role, style, text }: { role?: 'alert'; style: TextStyle; text: string }) {
  return (
    <View role={role} style={getStyleSheet(useTheme()).note}>
      <FormText style={style} value={text} />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, errorTextColor }) => ({
  notes: { marginBottom: 12 },
  note: { marginTop: 4 },
  help: { ...typography('Body', 75), color: changeOpacity(centerChannelColor, 0.64) },
  error: { ...typography('Body', 75), color: errorTextColor },
}));
