import { useIntl } from 'react-intl';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { getFriendlyDate } from '@/utils/time/friendly_date';

export function FriendlyDate({ value, style }: { value: number; style?: StyleProp<TextStyle> }) {
  return <Text style={style}>{getFriendlyDate(useIntl(), value)}</Text>;
}
