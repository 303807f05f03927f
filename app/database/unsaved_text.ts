/** A page that is closed takes the database's worker with it. What a composer held then waits here for the next start. */
import { readNotes, removeNote, writeNote } from '@platform/files/notes';
import type { DraftPlace } from '@/types/draft';
import { ensureNumber, ensureString, isRecord, safeParseJSON } from '@/utils/values';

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

export const forgetUnsavedText = (place: DraftPlace): void => removeNote(keyOf(place));

export function forgetUnsavedTexts(serverUrl: string): void {
  for (const [key] of readNotes(prefixOf(serverUrl))) removeNote(key);
}

const prefixOf = (serverUrl: string) => `unsaved text ${serverUrl} `;

const keyOf = ({ serverUrl, channelId, rootId }: DraftPlace) => `${prefixOf(serverUrl)}${channelId} ${rootId}`;
