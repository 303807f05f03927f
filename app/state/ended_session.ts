import { readNote, removeNote, writeNote } from '@platform/files/notes';
import { ensureString, fieldsOf, safeParseJSON } from '@/utils/values';

const NOTE = 'ended session';

interface EndedSession {
  serverUrl: string;
  displayName: string;
}

/**
 * Notes that a server has ended the session, until the person has signed in or closed the login. A page that begins
 * meanwhile opens this login again: phones reload a page while its user looks up a password in another app.
 */
export const noteEndedSession = ({ serverUrl, displayName }: EndedSession): void =>
  writeNote(NOTE, JSON.stringify({ serverUrl, displayName }));

export function getEndedSession(): EndedSession | undefined {
  const note = fieldsOf(safeParseJSON(readNote(NOTE)));
  const serverUrl = ensureString(note.serverUrl);
  return serverUrl ? { serverUrl, displayName: ensureString(note.displayName) } : undefined;
}

export function forgetEndedSession(serverUrl: string): void {
  if (getEndedSession()?.serverUrl === serverUrl) removeNote(NOTE);
}
