import { CallNotification } from './CallNotification';
import { useIncomingCalls } from './use_call_stores';

/** All incoming calls but that of the channel on screen, which has its banner. */
export function IncomingCallsContainer({ channelId }: { channelId?: string }) {
  return useIncomingCalls()
    .incomingCalls.filter(({ channelID }) => channelID !== channelId)
    .map((incomingCall) => <CallNotification incomingCall={incomingCall} key={incomingCall.callID} />);
}
