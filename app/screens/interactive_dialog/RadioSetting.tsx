import { useId } from 'react';
import { Pressable, Text, View } from 'react-native';
import { Footer } from '@/components/form/Footer';
import { Label } from '@/components/form/Label';
import { dimsOnPress } from '@/components/press_feedback';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { DialogOption } from '@/types/integration';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  label: string;
  options?: readonly DialogOption[];
  value: string;
  onChange: (value: string) => void;
  helpText?: string;
  errorText?: string;
  testID?: string;
}

/** A field for choosing one of a few options, which are all shown. */
export function RadioSetting({ label, options = [], value, onChange, helpText, errorText, testID }: Props) {
  const styles = getStyleSheet(useTheme());
  const footerId = useId();
  return (
    <View>
      <Label label={label} testID={testID} />
      <View
        role="radiogroup"
        aria-describedby={footerId}
        aria-label={label}
        style={[styles.block, Boolean(errorText) && styles.faulty]}
        testID={testID}
      >
        {options.map((option, index) => (
          <RadioEntry
            key={option.value}
            {...option}
            handleChange={onChange}
            isLast={index === options.length - 1}
            isSelected={option.value === value}
          />
        ))}
      </View>
      <Footer errorText={errorText} helpText={helpText} id={footerId} />
    </View>
  );
}

interface EntryProps extends DialogOption {
  handleChange: (value: string) => void;
  isLast: boolean;
  isSelected: boolean;
}

function RadioEntry({ handleChange, isLast, isSelected, text, value }: EntryProps) {
  const styles = getStyleSheet(useTheme());
  return (
    <Pressable
      role="radio"
      aria-checked={isSelected}
      aria-label={text}
      onPress={() => handleChange(value)}
      style={dimsOnPress([styles.entry, !isLast && styles.separated])}
    >
      <Text style={styles.text}>{text}</Text>
      {isSelected && <GlimmarkIcon name="check" size={20} style={styles.check} />}
    </Pressable>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, errorTextColor, linkColor }) => ({
  block: { borderColor: changeOpacity(centerChannelColor, 0.16), borderRadius: 4, borderWidth: 1 },
  faulty: { borderColor: errorTextColor },
  entry: { alignItems: 'center', flexDirection: 'row', gap: 8, minHeight: 45, paddingHorizontal: 12 },
  separated: { borderBottomColor: changeOpacity(centerChannelColor, 0.12), borderBottomWidth: 1 },
  text: { ...typography('Body', 100), color: centerChannelColor, flex: 1, paddingVertical: 8 },
  check: { color: linkColor },
}));
