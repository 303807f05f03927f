import { BehaviorSubject } from 'rxjs';

/** Whether a thread is being fetched, by the id of its first post. */
export const subject = new BehaviorSubject<Readonly<Record<string, boolean>>>({});

export const setFetchingThreadState = (rootId: string, value: boolean): void =>
  subject.next({ ...subject.value, [rootId]: value });

/** Whether the last request for a thread's newest replies has failed, by the id of its first post. */
export const failedThreads = new BehaviorSubject<Readonly<Record<string, boolean>>>({});

export const setThreadFetchFailed = (rootId: string, value: boolean): void =>
  failedThreads.next({ ...failedThreads.value, [rootId]: value });
