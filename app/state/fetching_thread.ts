import { keyedStore } from './store';

/** Names a thread in the stores below: another server may have one of the same id. */
export const threadKey = (serverUrl: string, rootId: string): string => `${serverUrl} ${rootId}`;

/** Whether a thread is being fetched. */
export const fetchingThreads = keyedStore(false);

/** Whether a request for a thread has failed since all of it was there. */
export const failedThreads = keyedStore(false);

/**
 * Whether new replies of a thread are missing. The store can't tell for long: once the user has answered, the newest
 * reply is there and none counts as new.
 */
export const threadsBehind = keyedStore(false);
