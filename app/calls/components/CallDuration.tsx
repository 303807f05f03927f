import { useEffect, useReducer } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { toMilliseconds } from '@/constants/duration';
import { serverNow } from '@/state/server_clock';

interface Props {
  /** The call's server. */
  serverUrl: string;
  /** The time at which the call began, by the server's clock. 0 if the server hasn't told it yet. */
  value: number;
  style?: StyleProp<TextStyle>;
  /** Whether to leave out the seconds after the first hour. */
  truncateWhenLong?: boolean;
  /** If undefined, the text isn't updated. */
  updateIntervalInSeconds?: number;
}

/** Shows how long a call has lasted, as "05:07" or "1:05:07". */
export function CallDuration({ serverUrl, value, style, truncateWhenLong, updateIntervalInSeconds }: Props) {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (!updateIntervalInSeconds) return;
    const timer = setInterval(redraw, toMilliseconds({ seconds: updateIntervalInSeconds }));
    return () => clearInterval(timer);
  }, [updateIntervalInSeconds]);
  return (
    <Text ellipsizeMode="clip" numberOfLines={1} style={[styles.digits, style]}>
      {clockText(value && serverNow(serverUrl) - value, { truncateWhenLong })}
    </Text>
  );
}

function clockText(milliseconds: number, { truncateWhenLong }: { truncateWhenLong?: boolean } = {}) {
  const all = Math.max(0, Math.floor(milliseconds / 1000));
  const hours = Math.floor(all / 3600);
  const [minutes, seconds] = [Math.floor(all / 60) % 60, all % 60].map((part) => String(part).padStart(2, '0'));
  if (!hours) return `${minutes}:${seconds}`;
  return truncateWhenLong ? `${hours}:${minutes}` : `${hours}:${minutes}:${seconds}`;
}

const styles = StyleSheet.create({ digits: { fontVariant: ['tabular-nums'] } });
