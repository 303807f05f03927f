import { useSyncExternalStore } from 'react';
import { useIntl } from 'react-intl';
import { AppState, type StyleProp, Text, type TextStyle } from 'react-native';
import { toMilliseconds } from '@/constants/duration';
import { getFriendlyDate } from '@/utils/time/friendly_date';

const MINUTE = toMilliseconds({ minutes: 1 });

/** For example "2 mins ago", which stays true while it is on screen. */
export function FriendlyDate({ value, style }: { value: number; style?: StyleProp<TextStyle> }) {
  const intl = useIntl();
  const text = useSyncExternalStore(followTime, () => getFriendlyDate(intl, value));
  return <Text style={style}>{text}</Text>;
}

/** Also looks whenever the app comes back, since timers stand still while a phone sleeps. */
function followTime(look: () => void) {
  const timer = setInterval(look, MINUTE);
  const appState = AppState.addEventListener('change', look);
  return () => {
    clearInterval(timer);
    appState.remove();
  };
}
