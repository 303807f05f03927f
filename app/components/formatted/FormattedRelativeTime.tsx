import { useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { Text, type TextProps } from 'react-native';
import { toMilliseconds } from '@/constants/duration';
import { useServerUrl } from '@/hooks/server_context';
import { toServerTime } from '@/state/server_clock';
import { formatRelativeTime, type TimeZoneChoice } from '@/utils/time/time_text';

interface Props extends Omit<TextProps, 'children'> {
  /** A time of the server, whose clock may differ from the device's. */
  value: Date | number;
  /** Is ignored, since the time from now doesn't depend on it. */
  timezone?: TimeZoneChoice;
  /** If undefined, the text isn't updated. */
  updateIntervalInSeconds?: number;
}

/** For example "5 minutes ago". */
export function FormattedRelativeTime({ value, timezone: _, updateIntervalInSeconds, ...textProps }: Props) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!updateIntervalInSeconds) return;
    const timer = setInterval(() => setNow(Date.now()), toMilliseconds({ seconds: updateIntervalInSeconds }));
    return () => clearInterval(timer);
  }, [updateIntervalInSeconds]);
  return <Text {...textProps}>{formatRelativeTime(intl, value, toServerTime(serverUrl, now))}</Text>;
}
