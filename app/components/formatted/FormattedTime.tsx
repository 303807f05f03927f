/*
 * Draws the time of day of a date or timestamp through `formatTimeOfDay`, in the chosen time zone
 * and clock, and hands the remaining props to `Text`.
 */
import { useIntl } from 'react-intl';
import { Text, type TextProps } from 'react-native';
import { formatTimeOfDay, type TimeZoneChoice } from '@/utils/time/time_text';

interface Props extends Omit<TextProps, 'children'> {
  value: Date | number;
  timezone?: TimeZoneChoice;
  /** Whether to use a 24-hour clock. */
  isMilitaryTime?: boolean;
}

export function FormattedTime({ value, timezone, isMilitaryTime, ...textProps }: Props) {
  return <Text {...textProps}>{formatTimeOfDay(useIntl(), value, { timezone, isMilitaryTime })}</Text>;
}
