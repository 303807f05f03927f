import { useIntl } from 'react-intl';
import { Text, type TextProps } from 'react-native';
import { formatDate, type TimeZoneChoice } from '@/utils/time/time_text';

interface Props extends Omit<TextProps, 'children'> {
  value: Date | number;
  timezone?: TimeZoneChoice;
  format?: Intl.DateTimeFormatOptions;
}

export function FormattedDate({ value, timezone, format, ...textProps }: Props) {
  return <Text {...textProps}>{formatDate(useIntl(), value, { format, timezone })}</Text>;
}
