import type { CallsCode } from '@/calls/calls';
import { hasJustEnded } from './current_call';
import { handleCallEvent } from './events';
import { callsOnAppStateChange } from './incoming_calls';
import { endServerCalls, initializeVoiceTrack, leaveCall, muteMyself } from './join';
import { loadCallForChannel, loadConfigAndCalls } from './load';

/** The functions that `calls.ts` loads on first use. */
export const callsCode: CallsCode = {
  loadConfigAndCalls,
  loadCallForChannel,
  leaveCall,
  muteMyself,
  endServerCalls,
  initializeVoiceTrack,
  handleCallEvent,
  hasJustEnded,
  callsOnAppStateChange,
};
