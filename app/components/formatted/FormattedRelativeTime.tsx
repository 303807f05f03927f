import { useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { Text, type TextProps } from 'react-native';
import { toMilliseconds } from '@/constants/duration';
import { formatRelativeTime, type TimeZoneChoice } from '@/utils/time/time_text';

interface Props extends Omit<TextProps, 'children'> {
  value: Date | number;
  /** Is ignored, since the time from now doesn't depend on it. */
  timezone?: TimeZoneChoice;
  /** If undefined, the text isn't updated. */
  updateIntervalInSeconds?: number;
}

/** For example "5 minutes ago". */
export function FormattedRelativeTime({ value, timezone: _, updateIntervalInSeconds, ...textProps }: Props) {
  const intl = useIntl();
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!updateIntervalInSeconds) return;
    const timer = setInterval(() => setNow(Date.now()), toMilliseconds({ seconds: updateIntervalInSeconds }));
    return () => clearInterval(timer);
  }, [updateIntervalInSeconds]);
  return <Text {...textProps}>{formatRelativeTime(intl, value, now)}</Text>;
}
