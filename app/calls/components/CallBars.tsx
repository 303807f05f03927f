import { StyleSheet, View } from 'react-native';
import { useServerUrl } from '@/hooks/server_context';
import { CurrentCallBar } from './CurrentCallBar';
import { IncomingCallsContainer } from './IncomingCallsContainer';
import { JoinCallBanner } from './JoinCallBanner';

export interface CallBarsProps {
  /** Absent over the list of channels, where the bars stand at the lower end. */
  channelId?: string;
  showJoinCallBanner: boolean;
  isInACall: boolean;
  showIncomingCalls: boolean;
}

export function CallBars({ channelId, showJoinCallBanner, isInACall, showIncomingCalls }: CallBarsProps) {
  const serverUrl = useServerUrl();
  return (
    <View style={[styles.bars, channelId ? styles.above : styles.below]}>
      {showJoinCallBanner && channelId && <JoinCallBanner channelId={channelId} serverUrl={serverUrl} />}
      {isInACall && <CurrentCallBar />}
      {showIncomingCalls && <IncomingCallsContainer channelId={channelId} />}
    </View>
  );
}

const styles = StyleSheet.create({
  bars: { gap: 8, left: 8, position: 'absolute', right: 8 },
  above: { top: 8 },
  below: { bottom: 8 },
});
