import type { IntlShape } from 'react-intl';
import { forgetAnsweredCall } from '@/calls/state/answered_call';
import { getCallsState } from '@/calls/state/stores';
import { type CallPlace, callKey } from '@/calls/utils/records';
import { CALL } from '@/calls/utils/texts';
import { alertFailedChange } from '@/utils/alerts';
import { markCallDismissed, processIncomingCalls, removeIncomingCall } from './incoming_calls';
import { loadCallForChannel } from './load';
import { dismissIncomingCall } from './requests';

/**
 * Takes a call off the screen, and ends its ringing on the user's other devices. If these ring on, the person is told,
 * and the call is offered here again without a sound.
 */
export async function declineCall(intl: IntlShape, place: CallPlace, callId: string) {
  const { serverUrl, channelId } = place;
  forgetAnsweredCall(callKey(serverUrl, callId));
  removeIncomingCall(place);
  markCallDismissed(place); // the line above does nothing on servers without ringing
  const answer = await dismissIncomingCall(serverUrl, channelId);
  if (!answer.error) return;
  const { error: isUnknown } = await loadCallForChannel(serverUrl, channelId);
  if (isUnknown) markCallDismissed(place, { isDismissed: false });
  const { calls, myUserId } = getCallsState(serverUrl);
  const call = calls[channelId];
  if (call?.id !== callId || call.dismissed[myUserId]) return;
  await processIncomingCalls(serverUrl, [call]);
  alertFailedChange(intl, answer, CALL);
}
