import type { ClientResponse } from '@platform/http/client_response';
import { updateDraftFile } from '@/actions/local/draft';
import { readUploadAnswer, uploadFile } from '@/actions/remote/file';
import { ClientError } from '@/client/rest/client_error';
import type { DraftPlace } from '@/types/draft';
import type { ApiFileInfo } from '@/types/file';

type UploadState = 'sent' | 'running' | 'failed';

interface Upload {
  place: DraftPlace;
  file: ApiFileInfo;
  onProgress: Set<(fraction: number) => void>;
  /** Absent while it waits for its entry to be stored. */
  cancel?: () => void;
}

/**
 * What has become of a draft's file. Never ask `failed` instead: an upload that ended with the app has no such mark.
 * Views that show it follow `DraftUploadManagerSingleton.subscribe`.
 */
export function uploadStateOf({ id, clientId }: Pick<ApiFileInfo, 'id' | 'clientId'>): UploadState {
  if (id) return 'sent';
  return DraftUploadManagerSingleton.isUploading(clientId) ? 'running' : 'failed';
}

/** Sends the files of drafts while their writer goes on, and writes what came of each into its draft. */
class DraftUploadManager {
  readonly #uploads = new Map<string | undefined, Upload>();
  /** Whoever still holds the entry from before the server's answer must not take it for a failure. */
  readonly #arrived = new Set<string | undefined>();
  readonly #listeners = new Set<() => void>();
  readonly #errorListeners = new Set<(place: DraftPlace, error: unknown) => void>();

  /**
   * The upload counts as running at once, but starts only when `storing` has put its entry into the draft: its outcome
   * needs a place there. If that fails, it is forgotten. It always sends the whole file.
   */
  prepareUpload(place: DraftPlace, file: ApiFileInfo, storing: Promise<{ error?: unknown }>): void {
    const upload: Upload = { place, file, onProgress: new Set() };
    this.cancel(file.clientId);
    this.#uploads.set(file.clientId, upload);
    this.#tell();
    void storing.then(({ error }) => (error ? this.#end(upload) : this.#start(upload)));
  }

  /** Nobody hears of a failure, and the draft is left alone. */
  cancel(clientId: string | undefined): void {
    const upload = this.#uploads.get(clientId);
    if (upload && this.#end(upload)) upload.cancel?.();
  }

  /** Whether an entry that lacks the server's id is going to get it. */
  isUploading(clientId: string | undefined): boolean {
    return this.#uploads.has(clientId) || this.#arrived.has(clientId);
  }

  // Each of these gives the function that takes the listener out again.

  /** Tells whenever an upload begins or ends. */
  readonly subscribe = (listener: () => void) => listen(this.#listeners, listener);

  /** Tells the share that was sent, from 0 to 1, until this upload ends. */
  registerProgressHandler(clientId: string | undefined, listener: (fraction: number) => void) {
    const upload = this.#uploads.get(clientId);
    return upload && listen(upload.onProgress, listener);
  }

  /** Tells why an upload of this draft failed, whenever and by whom it was started. */
  registerErrorHandler({ serverUrl, channelId, rootId }: DraftPlace, listener: (error: unknown) => void) {
    return listen(this.#errorListeners, (place, error) => {
      if (place.serverUrl === serverUrl && place.channelId === channelId && place.rootId === rootId) listener(error);
    });
  }

  reset(): void {
    for (const clientId of this.#uploads.keys()) this.cancel(clientId);
    this.#arrived.clear();
  }

  #start(upload: Upload): void {
    if (!this.#isCurrent(upload)) return;
    const { cancel, error } = uploadFile(upload.place.serverUrl, upload.file, {
      channelId: upload.place.channelId,
      onProgress: (fraction) => {
        for (const listener of upload.onProgress) listener(fraction);
      },
      onComplete: (response) => void this.#handleComplete(upload, response),
      onError: (failure) => this.#handleError(upload, failure),
    });
    if (cancel) upload.cancel = cancel;
    else this.#handleError(upload, error);
  }

  async #handleComplete(upload: Upload, response: ClientResponse): Promise<void> {
    if (!this.#isCurrent(upload)) return;
    const answer = readUploadAnswer(upload.place.serverUrl, response);
    if (answer instanceof ClientError) return this.#handleError(upload, answer);
    const { clientId, localPath } = upload.file;
    const { error } = await store(upload.place, { ...answer, clientId, localPath });
    if (!error) this.#arrived.add(clientId);
    this.#end(upload);
  }

  #handleError(upload: Upload, error: unknown): void {
    if (!this.#end(upload)) return;
    for (const listener of this.#errorListeners) listener(upload.place, error);
    void store(upload.place, { ...upload.file, failed: true });
  }

  /** False for one that has ended already, or was replaced. */
  #end(upload: Upload): boolean {
    if (!this.#isCurrent(upload)) return false;
    this.#uploads.delete(upload.file.clientId);
    this.#tell();
    return true;
  }

  #isCurrent(upload: Upload): boolean {
    return this.#uploads.get(upload.file.clientId) === upload;
  }

  #tell(): void {
    for (const listener of this.#listeners) listener();
  }
}

export const DraftUploadManagerSingleton = new DraftUploadManager();

function listen<Listener>(listeners: Set<Listener>, listener: Listener) {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

const store = ({ serverUrl, channelId, rootId }: DraftPlace, file: ApiFileInfo) =>
  updateDraftFile({ serverUrl, channelId, rootId }, file);
