import { readNote, readNotes, removeNote, writeNote } from '@platform/files/notes';
import { isSameServer } from '@/utils/url/url';
import { ensureString, fieldsOf, safeParseJSON } from '@/utils/values';

const NOTE = 'ended session';
/** The notes about unanswered alerts begin with this, and end with the server's address. */
const UNANSWERED = 'unanswered alert of ended session ';

interface EndedSession {
  serverUrl: string;
  displayName: string;
}

/**
 * Notes that a server has ended the session, until the person has signed in or closed the login. A page that begins
 * meanwhile opens this login again: phones reload a page while its user looks up a password in another app.
 */
export function noteEndedSession({ serverUrl, displayName }: EndedSession): void {
  removeNote(UNANSWERED + serverUrl); // the answer was to log in
  writeNote(NOTE, JSON.stringify({ serverUrl, displayName }));
}

/** The noted session. With `address`, only if it was one of the server there. */
export function getEndedSession(address?: string): EndedSession | undefined {
  const note = fieldsOf(safeParseJSON(readNote(NOTE)));
  const serverUrl = ensureString(note.serverUrl);
  if (!serverUrl || (address && !isSameServer(address, serverUrl))) return undefined;
  return { serverUrl, displayName: ensureString(note.displayName) };
}

/**
 * Notes that an alert tells of an ended session, until the person has answered it. A page that begins meanwhile shows it
 * again.
 */
export const noteUnansweredEnd = (serverUrl: string): void => writeNote(UNANSWERED + serverUrl, '');

export const getUnansweredEnds = (): string[] => readNotes(UNANSWERED).map(([key]) => key.slice(UNANSWERED.length));

export function forgetEndedSession(serverUrl: string): void {
  removeNote(UNANSWERED + serverUrl);
  if (getEndedSession()?.serverUrl === serverUrl) removeNote(NOTE);
}
