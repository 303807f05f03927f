import { BehaviorSubject } from 'rxjs';

/** Whether a thread is being fetched, by the id of its first post. */
export const subject = new BehaviorSubject<Readonly<Record<string, boolean>>>({});

export const setFetchingThreadState = (rootId: string, value: boolean): void =>
  subject.next({ ...subject.value, [rootId]: value });
