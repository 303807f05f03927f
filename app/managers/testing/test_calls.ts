import type { CallsCode } from '@/managers/calls';
import { emptyFunction } from '@/utils/general';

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
