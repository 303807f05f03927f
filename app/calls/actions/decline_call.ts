import type { IntlShape } from 'react-intl';
import { forgetAnsweredCall } from '@/calls/state/answered_call';
import { getCallsState } from '@/calls/state/stores';
import { alertFailedChange } from '@/utils/alerts';
import { markCallDismissed, processIncomingCalls, removeIncomingCall } from './incoming_calls';
import { loadCallForChannel } from './load';
import { dismissIncomingCall } from './requests';

/**
 * Takes a call off the screen, and ends its ringing on the user's other devices. If these ring on, the person is told,
 * and the call is offered here again without a sound.
 */
export async function declineCall(intl: IntlShape, serverUrl: string, { callId, channelId }: CallToDecline) {
  forgetAnsweredCall(callId);
  removeIncomingCall(serverUrl, callId, channelId);
  markCallDismissed(serverUrl, channelId); // the line above does nothing on servers without ringing
  const answer = await dismissIncomingCall(serverUrl, channelId);
  if (!answer.error) return;
  const { error: isUnknown } = await loadCallForChannel(serverUrl, channelId);
  if (isUnknown) markCallDismissed(serverUrl, channelId, { isDismissed: false });
  const { calls, myUserId } = getCallsState(serverUrl);
  const call = calls[channelId];
  if (call?.id !== callId || call.dismissed[myUserId]) return;
  await processIncomingCalls(serverUrl, [call]);
  alertFailedChange(intl, answer);
}

interface CallToDecline {
  callId: string;
  channelId: string;
}
