import type { CallsCode } from '@/calls/calls';
import { type Call, DefaultCall } from '@/calls/utils/records';
import { emptyFunction } from '@/utils/general';

/** Helpers for tests outside of `calls/`. */
export { setConfig } from '@/calls/actions/call_state';
export { hasJustEnded, myselfLeftCall, newCurrentCall } from '@/calls/actions/current_call';
export { setChannelsWithCalls } from '@/calls/state/channels_with_calls';
export { resetCallsStores, setCurrentCall } from '@/calls/state/stores';
export { DefaultCurrentCall } from '@/calls/utils/records';

/** Returns a call that Ann has started. The sessions "bob1" and "bob2" belong to the user "bob". */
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

/** Returns a `CallsCode` whose functions do nothing, except for those in `given`. */
export const callsCodeWith = (given: Partial<CallsCode>): CallsCode => ({
  loadConfigAndCalls: emptyFunction,
  loadCallForChannel: emptyFunction,
  leaveCall: emptyFunction,
  muteMyself: emptyFunction,
  endServerCalls: emptyFunction,
  initializeVoiceTrack: emptyFunction,
  handleCallEvent: emptyFunction,
  callsOnAppStateChange: emptyFunction,
  hasJustEnded: () => false,
  ...given,
});
