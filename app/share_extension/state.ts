/** All that the screens of a share have in common. It lives as long as the page, which shows one share. */
import type { SharedItem } from '@platform/media/shared_data';
import { useSyncExternalStore } from 'react';
import { BehaviorSubject } from 'rxjs';

export interface ShareExtensionState {
  stage: 'reading' | 'unreadable' | 'noServers' | 'noMemberships' | 'ready';
  /** Only ever a server that may be shown: one that has a lock is set when that has been opened. */
  serverUrl?: string;
  /** Both are of that server. */
  userId?: string;
  channelId?: string;
  /** The last server, and the channel picked on it. Unlike the three above it stays while that server is locked. */
  choice?: { serverUrl: string; channelId?: string };
  /** The server whose lock stayed shut when it was asked for last. */
  refusedServerUrl?: string;
  files: readonly SharedItem[];
  linkPreviewUrl?: string;
  message?: string;
  /** The server's limits forbid the files. */
  globalError: boolean;
  /** From 0 to 1, while the share is on its way. */
  progress?: number;
  /** Why the last try to send it failed. */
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

export function setShareExtensionChannelId(channelId: string) {
  const { serverUrl } = state.value;
  if (serverUrl) setShareExtensionState({ channelId, choice: { serverUrl, channelId } });
}

/** The user and the channel go with the server that they are of. Only another server ends the choice of a channel. */
export function setShareExtensionServerUrl(serverUrl: string | undefined) {
  if (serverUrl === state.value.serverUrl) return;
  const former = state.value.choice;
  const choice = !serverUrl || serverUrl === former?.serverUrl ? former : { serverUrl };
  setShareExtensionState({ serverUrl, choice, userId: undefined, channelId: serverUrl && choice?.channelId });
}

/** A server's own user and channel. They fill in what is unset, and never replace a choice. */
export function setShareExtensionUserAndChannelIds(userId: string, channelId: string) {
  setShareExtensionState({ userId: state.value.userId || userId, channelId: state.value.channelId || channelId });
}

/** The very item, not one that is like it. */
export function removeShareExtensionFile(file: SharedItem) {
  const { files } = state.value;
  if (files.includes(file)) setShareExtensionState({ files: files.toSpliced(files.indexOf(file), 1) });
}

/** Draws anew when what is read changes; so read a field or a plain value, and build no record. */
export function useShareExtensionState<Value>(read: (state: ShareExtensionState) => Value): Value {
  return useSyncExternalStore(watch, () => read(state.value));
}

export const useShareExtensionServerUrl = () => useShareExtensionState(({ serverUrl }) => serverUrl);

export const useShareExtensionFiles = () => useShareExtensionState(({ files }) => files);

export const useIsSending = () => useShareExtensionState(({ progress }) => progress !== undefined);

function watch(onChange: () => void) {
  const subscription = state.subscribe(onChange);
  return () => subscription.unsubscribe();
}
