import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { Text } from 'react-native';
import { UnseenText } from '@/components/UnseenText';
import { Events } from '@/constants';
import { NOT_SENT } from '@/utils/alerts';
import { DeviceEvents } from '@/utils/device_events';

/** After this time it can only be read in the list. */
const STAY_MS = 10_000;

/** Tells screen readers of the list in front that a message couldn't be sent, which the others see by its red sign. */
export function FailureLog() {
  const { formatMessage } = useIntl();
  const isInFront = useIsInFront();
  const [failures, setFailures] = useState<readonly number[]>([]);
  useEffect(() => {
    const note = () => isInFront() && setFailures((before) => [...before, (before.at(-1) ?? 0) + 1]);
    const { remove } = DeviceEvents.addListener(Events.MESSAGE_FAILED, note);
    return remove;
  }, [isInFront]);
  useEffect(() => {
    if (!failures.length) return;
    const timer = setTimeout(() => setFailures([]), STAY_MS);
    return () => clearTimeout(timer);
  }, [failures]);
  return (
    <UnseenText role="log">
      {failures.map((failure) => (
        <Text key={failure}>
          {formatMessage(NOT_SENT)}
          {'\n'}
        </Text>
      ))}
    </UnseenText>
  );
}
