/** All that the screens of a share have in common. It lives as long as the page, which shows one share. */
import type { SharedItem } from '@platform/media/shared_data';
import { useSyncExternalStore } from 'react';
import { BehaviorSubject } from 'rxjs';

export interface ShareExtensionState {
  stage: 'reading' | 'unreadable' | 'noServers' | 'noMemberships' | 'ready';
  /** The server that the share goes to. One that has a lock is set only after the lock was opened. */
  serverUrl?: string;
  /** This user and the channel below belong to `serverUrl`. */
  userId?: string;
  channelId?: string;
  /** The server chosen last and the channel picked there. Unlike the fields above, it stays while that is locked. */
  choice?: { serverUrl: string; channelId?: string };
  /** The server whose lock wasn't opened when the person was last asked for it. */
  refusedServerUrl?: string;
  files: readonly SharedItem[];
  linkPreviewUrl?: string;
  message?: string;
  /** The server's limits forbid the files. */
  globalError: boolean;
  /** From 0 to 1, while the share is on its way. */
  progress?: number;
  /** Why the last try to send it failed. Goes when another channel or server is chosen. */
  failure?: Error;
}

const INITIAL: ShareExtensionState = { stage: 'reading', files: [], globalError: false };
const state = new BehaviorSubject(INITIAL);

export const getShareExtensionState = () => state.value;

export const observeShareExtensionState = () => state.asObservable();

export const setShareExtensionState = (fields: Partial<ShareExtensionState>) =>
  state.next({ ...state.value, ...fields });

/** @internal */
export const resetShareExtensionState = () => state.next(INITIAL);

export const setShareExtensionGlobalError = (globalError: boolean) => setShareExtensionState({ globalError });

export const setShareExtensionMessage = (message: string) => setShareExtensionState({ message });

/** @public */
export const setShareExtensionUserId = (userId: string) => setShareExtensionState({ userId });

export function setShareExtensionChannelId(channelId: string) {
  const { serverUrl } = state.value;
  if (serverUrl) setShareExtensionState({ channelId, choice: { serverUrl, channelId }, failure: undefined });
}

/** Sets the server and clears the user. The channel that was picked comes back if the same server is set again. */
export function setShareExtensionServerUrl(serverUrl: string | undefined) {
  if (serverUrl === state.value.serverUrl) return;
  const { choice: former, failure } = state.value;
  const choice = !serverUrl || serverUrl === former?.serverUrl ? former : { serverUrl };
  setShareExtensionState({
    serverUrl,
    choice,
    userId: undefined,
    channelId: serverUrl && choice?.channelId,
    failure: choice === former ? failure : undefined,
  });
}

/** Sets the user and the channel that are current on the server. A channel that the person has chosen stays. */
export function setShareExtensionUserAndChannelIds(userId: string, channelId: string) {
  setShareExtensionState({ userId: state.value.userId || userId, channelId: state.value.channelId || channelId });
}

/** Removes this very object from the files, not an equal one. */
export function removeShareExtensionFile(file: SharedItem) {
  const { files } = state.value;
  if (files.includes(file)) setShareExtensionState({ files: files.toSpliced(files.indexOf(file), 1) });
}

/** Draws again when the result of `read` changes. So `read` must not make a new object: that would differ each time. */
export function useShareExtensionState<Value>(read: (state: ShareExtensionState) => Value): Value {
  return useSyncExternalStore(watch, () => read(state.value));
}

export const useShareExtensionServerUrl = () => useShareExtensionState(({ serverUrl }) => serverUrl);

/** @public */
export const useShareExtensionMessage = () => useShareExtensionState(({ message }) => message);

export const useShareExtensionFiles = () => useShareExtensionState(({ files }) => files);

export const useIsSending = () => useShareExtensionState(({ progress }) => progress !== undefined);

function watch(onChange: () => void) {
  const subscription = state.subscribe(onChange);
  return () => subscription.unsubscribe();
}
