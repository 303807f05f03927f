import { readNote, removeNote, writeNote } from '@platform/files/notes';
import type { CallKey } from '@/calls/utils/records';

const NOTE = 'answered-call';

/**
 * Remembers the call that was answered last, also for the next page. Answering ends the ringing as declining does, but
 * whoever has left the call, or couldn't join it, still finds its banner.
 */
export const noteAnsweredCall = (call: CallKey): void => writeNote(NOTE, call);

/** Notes of older versions hold the call's id alone, which is the end of its key. */
export function hasAnsweredCall(call: CallKey): boolean {
  const answered = readNote(NOTE);
  return Boolean(answered && call.endsWith(answered));
}

export function forgetAnsweredCall(call: CallKey): void {
  if (hasAnsweredCall(call)) removeNote(NOTE);
}
