import { DateTimePicker } from '@platform/react_native/DateTimePicker';
import { Platform } from '@platform/react_native/platform';
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/components/Button';
import { CUSTOM_STATUS_TIME_PICKER_INTERVALS_IN_MINUTES } from '@/constants/custom_status';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { getCurrentMomentForTimezone, getRoundedTime } from '@/utils/time/time_zone';

interface Props {
  /** The name of the time zone; "" for the device's. */
  timezone: string;
  handleChange: (instant: Date) => void;
}

const MODES = [
  { mode: 'date', title: { id: t('custom_status.select_date'), defaultMessage: 'Select Date' } },
  { mode: 'time', title: { id: t('custom_status.select_time'), defaultMessage: 'Select Time' } },
] as const;

/** Picks a time. It suggests the next full or half hour, and accepts nothing earlier. */
export function DateTimeSelector({ timezone, handleChange }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const startMark = getRoundedTime(getCurrentMomentForTimezone(timezone));
  const [selected, setSelected] = useState(startMark);
  const [picker, setPicker] = useState<{ mode: 'date' | 'time'; key: number }>();

  function show(mode: 'date' | 'time') {
    setPicker({ mode, key: Date.now() }); // a new key opens the picker again
    handleChange(selected);
  }

  function onChange(picked: Date | undefined, { isDone }: { isDone: boolean }) {
    const isTaken = picked !== undefined && picked >= startMark;
    // Removes the field, which would otherwise go on showing a time that wasn't accepted.
    if (Platform.OS === 'android' || (isDone && picked && !isTaken)) setPicker(undefined);
    if (!isTaken) return;
    setSelected(picked);
    handleChange(picked);
  }

  return (
    <View style={styles.selector}>
      <View style={styles.buttons}>
        {MODES.map(({ mode, title }) => (
          <Button
            key={mode}
            theme={theme}
            emphasis="tertiary"
            size="m"
            text={formatMessage(title)}
            onPress={() => show(mode)}
            buttonContainerStyle={styles.button}
          />
        ))}
      </View>
      {picker && (
        <DateTimePicker
          key={picker.key}
          mode={picker.mode}
          value={selected}
          minimumDate={startMark}
          minuteInterval={CUSTOM_STATUS_TIME_PICKER_INTERVALS_IN_MINUTES}
          timeZone={timezone}
          textColor={theme.centerChannelColor}
          onChange={onChange}
          testID="clear_after.date_time_picker"
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  selector: { alignItems: 'center', gap: 8, padding: 16, paddingTop: 4 },
  buttons: { alignSelf: 'stretch', flexDirection: 'row', gap: 12 },
  button: { flex: 1 },
});
