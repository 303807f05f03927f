import { useIntl } from 'react-intl';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { useAsOfNow } from '@/hooks/use_as_of_now';
import { getFriendlyDate } from '@/utils/time/friendly_date';

/** For example "2 mins ago", which stays true while it is on screen. */
export function FriendlyDate({ value, style }: { value: number; style?: StyleProp<TextStyle> }) {
  const intl = useIntl();
  const text = useAsOfNow(() => getFriendlyDate(intl, value));
  return <Text style={style}>{text}</Text>;
}
