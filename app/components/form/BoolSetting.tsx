/*
 * Draws a switch between two thin lines, with an optional label above and the field's notes below.
 * It keeps no state: `value` comes from the parent, and a press only reports the wanted value
 * through `onChange`, so the parent has to pass that value back. The props that aren't named go to
 * `Footer` as one object, and the switch refers to those notes by id.
 */
import { SwitchRow } from '@platform/react_native/SwitchRow';
import { useId } from 'react';
import { Switch, Text, View } from 'react-native';
import { switchColors } from '@/components/option/switch_colors';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { Footer, type FooterProps } from './Footer';
import { Label } from './Label';

interface Props extends FooterProps {
  /**
   * An empty string counts as no label, and then the line above the switch goes too.
   */
  label?: string;
  value?: boolean;
  onChange: (value: boolean) => void;
  /** The text beside the switch. */
  placeholder?: string;
  /**
   * Matters only with a `label`, because the mark is part of that text.
   */
  optional?: boolean;
  testID?: string;
}

/** A switch in a form. */
export function BoolSetting({ label, value = false, onChange, placeholder, optional, testID, ...notes }: Props) {
  // `disabled` is read from `notes` but stays in it, because `Footer` needs it as well to decide
  // on `disabledText`.
  const { disabled = false } = notes;
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const footerId = useId();
  return (
    <View>
      {Boolean(label) && (
        <>
          <Label label={label ?? ''} optional={optional} testID={testID} />
          <View style={styles.line} />
        </>
      )}
      <SwitchRow style={[styles.row, disabled && styles.disabled]}>
        <Text style={styles.placeholder}>{placeholder}</Text>
        <Switch
          accessibilityLabel={[label, placeholder].filter(Boolean).join(', ')}
          aria-describedby={footerId}
          disabled={disabled}
          onValueChange={onChange}
          testID={testID}
          value={value}
          {...switchColors(theme, { isOn: value })}
        />
      </SwitchRow>
      <View style={styles.line} />
      <Footer {...notes} id={footerId} />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  line: { backgroundColor: changeOpacity(centerChannelColor, 0.12), height: 1 },
  row: { alignItems: 'center', flexDirection: 'row', gap: 12, minHeight: 40, paddingHorizontal: 12 },
  disabled: { backgroundColor: changeOpacity(centerChannelColor, 0.08) },
  placeholder: { ...typography('Body', 100), color: changeOpacity(centerChannelColor, 0.72), flex: 1 },
}));
