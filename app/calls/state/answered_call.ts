import { readNote, removeNote, writeNote } from '@platform/files/notes';

const NOTE = 'answered-call';

/**
 * Remembers the call that was answered last, also for the next page. Answering ends the ringing as declining does, but
 * whoever has left the call, or couldn't join it, still finds its banner.
 */
export const noteAnsweredCall = (callId: string): void => writeNote(NOTE, callId);

export const hasAnsweredCall = (callId: string): boolean => readNote(NOTE) === callId;

export function forgetAnsweredCall(callId: string): void {
  if (hasAnsweredCall(callId)) removeNote(NOTE);
}
