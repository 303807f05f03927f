import { BehaviorSubject, type Observable } from 'rxjs';

/** Creates a store that holds one value for the whole app. */
export function appStore<Value>(initial: Value) {
  const subject = new BehaviorSubject(initial);
  return {
    get: (): Value => subject.value,
    set: (value: Value): void => subject.next(value),
    observe: (): Observable<Value> => subject.asObservable(),
    reset: (): void => subject.next(initial),
  };
}

/** Creates a store that holds a value for each server. */
export function serverStore<Value>(initial: Value) {
  const stores = new Map<string, ReturnType<typeof appStore<Value>>>();
  function of(serverUrl: string) {
    const store = stores.get(serverUrl) ?? appStore(initial);
    stores.set(serverUrl, store);
    return store;
  }
  return {
    get: (serverUrl: string): Value => of(serverUrl).get(),
    set: (serverUrl: string, value: Value): void => of(serverUrl).set(value),
    observe: (serverUrl: string): Observable<Value> => of(serverUrl).observe(),
    /** Resets the value of one server, or of all servers. Observers stay subscribed. */
    reset(serverUrl?: string): void {
      for (const store of serverUrl ? [of(serverUrl)] : stores.values()) store.reset();
    },
  };
}
