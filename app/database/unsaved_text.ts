/**
 * Keeps the texts of composers and forms outside the database, whose worker ends together with the page. A composer's
 * text is restored at the next start, a form's values when the form opens again.
 */
import { readNote, readNotes, removeNote, writeNote } from '@platform/files/notes';
import type { DraftPlace } from '@/types/draft';
import { ensureNumber, ensureString, fieldsOf, isRecord, safeParseJSON } from '@/utils/values';

export interface UnsavedText extends DraftPlace {
  message: string;
  keptAt: number;
}

export function keepUnsavedText({ serverUrl, channelId, rootId }: DraftPlace, message: string): void {
  const place = { serverUrl, channelId, rootId };
  writeNote(keyOf(place), JSON.stringify({ channelId, rootId, message, keptAt: Date.now() }));
}

export const getUnsavedTexts = (serverUrl: string): UnsavedText[] =>
  readNotes(prefixOf(serverUrl)).flatMap(([, note]) => {
    const kept = safeParseJSON(note);
    if (!isRecord(kept)) return [];
    return {
      serverUrl,
      channelId: ensureString(kept.channelId),
      rootId: ensureString(kept.rootId),
      message: ensureString(kept.message),
      keptAt: ensureNumber(kept.keptAt),
    };
  });

/**
 * A message that was taken from its composer and may not be stored as a post yet. If the page ends then, only this note
 * has the text.
 */
export interface SentText extends DraftPlace {
  /** The id of the post that it becomes. */
  pendingId: string;
  value: string;
  /** What the draft held at the press on Send. It may be older than `value`. */
  storedText: string;
}

/** Keeps a message that is being sent, and forgets the unsaved text of its composer. */
export function keepSentText({ serverUrl, channelId, rootId, pendingId, value, storedText }: SentText): void {
  writeNote(sentKey(serverUrl, pendingId), JSON.stringify({ channelId, rootId, pendingId, value, storedText }));
  forgetUnsavedText({ serverUrl, channelId, rootId });
}

/** The message that was sent last comes first. */
export const getSentTexts = (serverUrl: string): SentText[] =>
  readNotes(sentKey(serverUrl, ''))
    .sort(([first], [second]) => (first < second ? 1 : -1))
    .flatMap(([, note]) => {
      const kept = safeParseJSON(note);
      if (!isRecord(kept)) return [];
      return {
        serverUrl,
        channelId: ensureString(kept.channelId),
        rootId: ensureString(kept.rootId),
        pendingId: ensureString(kept.pendingId),
        value: ensureString(kept.value),
        storedText: ensureString(kept.storedText),
      };
    });

export const forgetSentText = ({ serverUrl, pendingId }: SentText): void => removeNote(sentKey(serverUrl, pendingId));

export const forgetUnsavedText = (place: DraftPlace): void => removeNote(keyOf(place));

/** Deletes the texts of all the server's composers, and the values of its forms. */
export function forgetUnsavedTexts(serverUrl: string): void {
  for (const prefix of [
    prefixOf(serverUrl),
    sentKey(serverUrl, ''),
    formKey(serverUrl, ''),
    savingKey(serverUrl, ''),
  ]) {
    for (const [key] of readNotes(prefix)) removeNote(key);
  }
}

/** The values of a form, as JSON. `form` names the form and what it is about. */
export const getUnsavedForm = (serverUrl: string, form: string) => readNote(formKey(serverUrl, form));

/** Stores the values of a form, or deletes them when `values` is missing. */
export function keepUnsavedForm(serverUrl: string, form: string, values?: string): void {
  if (values) writeNote(formKey(serverUrl, form), values);
  else removeNote(formKey(serverUrl, form));
}

interface SavingForm {
  screen: object;
  /** Why saving has failed, if it has. */
  failure?: string;
}

/**
 * Notes that a form is being saved or, with a `failure`, that the user hasn't answered yet to the news that saving
 * failed. Without `saving`, deletes the note.
 */
export function noteSavingForm(serverUrl: string, form: string, saving?: SavingForm): void {
  const key = savingKey(serverUrl, form);
  if (saving) writeNote(key, JSON.stringify({ page: performance.timeOrigin, ...saving }));
  else removeNote(key);
}

/**
 * Gives the notes of `noteSavingForm` that an earlier page or session has left. A page gets each note once. The next
 * page gets it again, unless it was deleted.
 */
export const takeInterruptedForms = (serverUrl: string) =>
  readNotes(savingKey(serverUrl, '')).flatMap(([key, note]) => {
    const { page, screen, failure } = fieldsOf(safeParseJSON(note));
    if (page === performance.timeOrigin) return [];
    writeNote(key, JSON.stringify({ page: performance.timeOrigin, screen, failure }));
    return { form: key.slice(savingKey(serverUrl, '').length), screen, failure: ensureString(failure) };
  });

/**
 * Call it when a session has ended, which closes its forms: `takeInterruptedForms` then also gives the notes of this
 * page.
 */
export function interruptSavingForms(serverUrl: string): void {
  for (const [key, note] of readNotes(savingKey(serverUrl, '')))
    writeNote(key, JSON.stringify({ ...fieldsOf(safeParseJSON(note)), page: undefined }));
}

const prefixOf = (serverUrl: string) => `unsaved text ${serverUrl} `;

const keyOf = ({ serverUrl, channelId, rootId }: DraftPlace) => `${prefixOf(serverUrl)}${channelId} ${rootId}`;

const sentKey = (serverUrl: string, pendingId: string) => `sent text ${serverUrl} ${pendingId}`;

const formKey = (serverUrl: string, form: string) => `unsaved form ${serverUrl} ${form}`;

const savingKey = (serverUrl: string, form: string) => `saving form ${serverUrl} ${form}`;
