/*
 * Stacks the bars that want attention during a call. Incoming calls come from a store and the two
 * flags from the props, and dismissing a bar runs an action on the current call. No state is kept
 * here, so a bar goes away when its flag or its call does.
 */
import { StyleSheet, View } from 'react-native';
import { setCallQualityAlertDismissed, setMicPermissionsErrorDismissed } from '@/calls/actions/current_call';
import { CallNotification } from '@/calls/components/CallNotification';
import { useCallPlace, useLackOfCallPlace } from '@/calls/components/call_places';
import { MessageBar } from '@/calls/components/MessageBar';
import { MicrophoneBar } from '@/calls/components/MicrophoneBar';
import { useIncomingCalls } from '@/calls/components/use_call_stores';
import { callKey } from '@/calls/utils/records';
import { MessageBarType } from '@/constants/calls';

interface Props {
  showMicError: boolean;
  showQualityAlert: boolean;
}

/** The bars above the controls: other incoming calls, and problems with this call. */
export function FloatingBars({ showMicError, showQualityAlert }: Props) {
  // These hooks stand before the early return, since React needs the same hooks in each render,
  // even when there is no bar to draw.
  useCallPlace();
  const isCovered = useLackOfCallPlace(); // by a sheet, over which `CallsOverAll` shows who calls
  const waiting = useIncomingCalls().incomingCalls;
  // Just the incoming calls are held back while covered; the bars about microphone and quality
  // stay.
  const incomingCalls = isCovered ? [] : waiting;
  if (!incomingCalls.length && !showMicError && !showQualityAlert) return null;
  return (
    <View style={styles.bars}>
      {incomingCalls.map((call) => (
        <CallNotification key={callKey(call.serverUrl, call.callID)} incomingCall={call} onCallsScreen />
      ))}
      {showMicError && <MicrophoneBar onDismiss={setMicPermissionsErrorDismissed} />}
      {showQualityAlert && <MessageBar type={MessageBarType.CallQuality} onDismiss={setCallQualityAlertDismissed} />}
    </View>
  );
}

const styles = StyleSheet.create({ bars: { gap: 8, padding: 8 } });
