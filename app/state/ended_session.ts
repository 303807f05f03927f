import { readNote, removeNote, writeNote } from '@platform/files/notes';
import { isSameServer } from '@/utils/url/url';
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

/** The noted session. With `address`, only if it was one of the server there. */
export function getEndedSession(address?: string): EndedSession | undefined {
  const note = fieldsOf(safeParseJSON(readNote(NOTE)));
  const serverUrl = ensureString(note.serverUrl);
  if (!serverUrl || (address && !isSameServer(address, serverUrl))) return undefined;
  return { serverUrl, displayName: ensureString(note.displayName) };
}

export function forgetEndedSession(serverUrl: string): void {
  if (getEndedSession()?.serverUrl === serverUrl) removeNote(NOTE);
}
