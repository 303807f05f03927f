/*
 * Stacks the notices of a call screen: a notification for each incoming call, then message bars
 * about the microphone and the call quality. Two flags from the parent decide whether the message
 * bars show, and dismissing one calls an action of the current call, as no state is kept here.
 */
import { StyleSheet, View } from 'react-native';
import { setCallQualityAlertDismissed, setMicPermissionsErrorDismissed } from '@/actions/calls/current_call';
import { CallNotification } from '@/components/call/CallNotification';
import { MessageBar } from '@/components/call/MessageBar';
import { MessageBarType } from '@/constants/calls';
import { useIncomingCalls } from '@/hooks/calls';

interface Props {
  showMicError: boolean;
  showQualityAlert: boolean;
}

/** Above the controls: other calls that come in, and what is wrong with this one. */
export function FloatingBars({ showMicError, showQualityAlert }: Props) {
  const { incomingCalls } = useIncomingCalls();
  // Without this, the empty view's padding would still take up 16 pixels of height.
  if (!incomingCalls.length && !showMicError && !showQualityAlert) return null;
  return (
    <View style={styles.bars}>
      {incomingCalls.map((call) => (
        <CallNotification key={call.callID} incomingCall={call} onCallsScreen />
      ))}
      {showMicError && <MessageBar type={MessageBarType.Microphone} onDismiss={setMicPermissionsErrorDismissed} />}
      {showQualityAlert && <MessageBar type={MessageBarType.CallQuality} onDismiss={setCallQualityAlertDismissed} />}
    </View>
  );
}

const styles = StyleSheet.create({ bars: { gap: 8, padding: 8 } });
