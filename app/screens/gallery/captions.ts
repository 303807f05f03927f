import type { CaptionTrack } from '@platform/media/VideoPlayer';
import { createContext } from 'react';
import { buildFileUrl } from '@/actions/remote/file';
import { fieldsOf, isArrayOf } from '@/utils/values';

/** An entry of `props.captions` in a recording's post. Anybody can write such props, so they are checked. */
interface Caption {
  title: string;
  language: string;
  file_id: string;
}

/** For each item of the gallery, whether its captions are switched on. */
export const CaptionsEnabledContext = createContext<readonly boolean[]>([]);

export const hasCaptions = (postProps: unknown) => captionsOf(postProps).length > 0;

/** The tracks for a video player, and the index of the one to show. Captions without a valid file id are left out. */
export function getTranscriptionUri(serverUrl: string, postProps: unknown) {
  const tracks = captionsOf(postProps).flatMap(({ title, language, file_id }): CaptionTrack[] => {
    const uri = addressOf(serverUrl, file_id);
    return uri ? [{ title, language, uri }] : [];
  });
  return { tracks, selected: tracks.length ? 0 : undefined };
}

function captionsOf(postProps: unknown) {
  const { captions } = fieldsOf(postProps);
  return isArrayOf(captions, isCaption) ? captions : [];
}

export function isCaption(value: unknown): value is Caption {
  const { title, language, file_id } = fieldsOf(value);
  return [title, language, file_id].every((field) => typeof field === 'string');
}

function addressOf(serverUrl: string, fileId: string) {
  try {
    return fileId && buildFileUrl(serverUrl, fileId);
  } catch {
    return '';
  }
}
