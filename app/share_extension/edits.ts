/** Keeps the person's changes to a share when the page is reloaded. The service worker keeps the share itself. */
import { readShareNote, writeShareNote } from '@platform/media/shared_data';
import { debounceTime, distinctUntilChanged, map, skip } from 'rxjs';
import { logWarning } from '@/utils/log';
import {
  getShareExtensionState,
  observeShareExtensionState,
  type ShareExtensionState,
  setShareExtensionState,
} from './state';

const NOTE = 'edits';
const PAUSE_MS = 250;

interface Edits extends Pick<ShareExtensionState, 'message' | 'choice'> {
  /** The paths of the files that weren't removed. */
  paths: string[];
}

export const keepEdits = () =>
  observeShareExtensionState()
    .pipe(
      map(({ message, choice, files }): Edits => ({ message, choice, paths: files.map(({ value }) => value) })),
      map((edits) => JSON.stringify(edits)),
      distinctUntilChanged(),
      skip(1),
      debounceTime(PAUSE_MS),
    )
    .subscribe((note) =>
      writeShareNote(NOTE, note).catch((error) => logWarning('Unable to keep a share’s edits', error)),
    );

/** Needs the share in the state as it arrived. */
export async function restoreEdits() {
  const note = await readShareNote(NOTE);
  if (!note) return;
  const { message, choice, paths }: Edits = JSON.parse(note);
  const files = getShareExtensionState().files.filter(({ value }) => paths.includes(value));
  setShareExtensionState({ message, choice, files });
}
