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
  /** The part of the file that was sent. */
  fraction: number;
  /** Undefined until the file's entry is stored in the draft: only then the upload starts. */
  cancel?: () => void;
}

/**
 * The state of a file in a draft. Don't read `failed` instead: it isn't set if the app ended during the upload. Views
 * that show the state need `DraftUploadManagerSingleton.subscribe`, too.
 */
export function uploadStateOf({ id, clientId }: Pick<ApiFileInfo, 'id' | 'clientId'>): UploadState {
  if (id) return 'sent';
  return DraftUploadManagerSingleton.isUploading(clientId) ? 'running' : 'failed';
}

/** Uploads the files of drafts in the background, and stores the outcome of each in its draft. */
class DraftUploadManager {
  readonly #uploads = new Map<string | undefined, Upload>();
  /** Client ids of uploaded files. A view that still holds an entry without the server's id must not show a failure. */
  readonly #arrived = new Set<string | undefined>();
  readonly #listeners = new Set<() => void>();
  readonly #errorListeners = new Set<(upload: Upload, error: unknown) => void>();

  /**
   * Uploads the whole file once `storing` has put its entry into the draft, where the outcome is stored. Until then it
   * already counts as running. If `storing` fails, nothing is uploaded.
   */
  prepareUpload(place: DraftPlace, file: ApiFileInfo, storing: Promise<{ error?: unknown }>): void {
    const upload: Upload = { place, file, onProgress: new Set(), fraction: 0 };
    this.cancel(file.clientId);
    this.#uploads.set(file.clientId, upload);
    this.#tell();
    void storing.then(({ error }) => (error ? this.#end(upload) : this.#start(upload)));
  }

  /** Ends an upload without changing the draft or calling the error handlers. */
  cancel(clientId: string | undefined): void {
    const upload = this.#uploads.get(clientId);
    if (upload && this.#end(upload)) upload.cancel?.();
  }

  /** Whether a file whose entry has no server id yet is being uploaded, or was uploaded a moment ago. */
  isUploading(clientId: string | undefined): boolean {
    return this.#uploads.has(clientId) || this.#arrived.has(clientId);
  }

  /** From 0 to 1, while the file is being uploaded. */
  progressOf = (clientId: string | undefined): number | undefined => this.#uploads.get(clientId)?.fraction;

  // Each of these returns a function that removes the listener.

  /** Calls the listener whenever an upload begins or ends. */
  readonly subscribe = (listener: () => void) => listen(this.#listeners, listener);

  /** Calls the listener with the part of the file that was sent, from 0 to 1, until the upload ends. */
  registerProgressHandler(clientId: string | undefined, listener: (fraction: number) => void) {
    const upload = this.#uploads.get(clientId);
    return upload && listen(upload.onProgress, listener);
  }

  /** Calls the listener with the error of every failed upload for this draft, whichever view has started it. */
  registerErrorHandler(
    { serverUrl, channelId, rootId }: DraftPlace,
    listener: (error: unknown, clientId: string | undefined) => void,
  ) {
    return listen(this.#errorListeners, ({ place, file }, error) => {
      const isHere = place.serverUrl === serverUrl && place.channelId === channelId && place.rootId === rootId;
      if (isHere) listener(error, file.clientId);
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
        upload.fraction = fraction;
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
    for (const listener of this.#errorListeners) listener(upload, error);
    void store(upload.place, { ...upload.file, failed: true });
  }

  /** Returns false if the upload has ended already or was replaced. */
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
