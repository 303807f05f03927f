/*
 * Draws a date or timestamp as text through `formatDate`, which gets the format and clock
 * settings, while the remaining props go to `Text`.
 */
import { useIntl } from 'react-intl';
import { Text, type TextProps } from 'react-native';
import { type Clock, formatDate } from '@/utils/time/time_text';

interface Props extends Omit<TextProps, 'children'>, Clock {
  value: Date | number;
  format?: Intl.DateTimeFormatOptions;
}

export function FormattedDate({ value, format, timezone, isMilitaryTime, ...textProps }: Props) {
  return <Text {...textProps}>{formatDate(useIntl(), value, { format, timezone, isMilitaryTime })}</Text>;
}
