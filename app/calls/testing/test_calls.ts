import type { CallsCode } from '@/calls/calls';
import { type Call, DefaultCall } from '@/calls/utils/records';
import { emptyFunction } from '@/utils/general';

/** For the tests of other rooms. */
export { setConfig } from '@/calls/actions/call_state';
export { newCurrentCall } from '@/calls/actions/current_call';
export { setChannelsWithCalls } from '@/calls/state/channels_with_calls';
export { resetCallsStores } from '@/calls/state/stores';

/** Ann's call. A session is named after its user: "bob1" and "bob2" are bob's. */
export const callIn = (
  channelId: string,
  { sessionIds = [], values = {} }: { sessionIds?: string[]; values?: Partial<Call> } = {},
): Call => ({
  ...DefaultCall,
  id: `${channelId} call`,
  channelId,
  ownerId: 'ann',
  hostId: 'ann',
  sessions: Object.fromEntries(
    sessionIds.map((id) => [id, { sessionId: id, userId: id.replace(/\d+$/, ''), muted: true, raisedHand: 0 }]),
  ),
  ...values,
});

/** Code of calls that does nothing but what is given. */
export const callsCodeWith = (given: Partial<CallsCode>): CallsCode => ({
  loadConfigAndCalls: emptyFunction,
  loadCallForChannel: emptyFunction,
  leaveCall: emptyFunction,
  endServerCalls: emptyFunction,
  initializeVoiceTrack: emptyFunction,
  handleCallEvent: emptyFunction,
  callsOnAppStateChange: emptyFunction,
  ...given,
});
