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

export type KeyedStore<Value> = ReturnType<typeof keyedStore<Value>>;

/** Creates a store that holds a value for each key, such as a server's URL or a file's id. */
export function keyedStore<Value>(initial: Value) {
  const stores = new Map<string, ReturnType<typeof appStore<Value>>>();
  function of(key: string) {
    const store = stores.get(key) ?? appStore(initial);
    stores.set(key, store);
    return store;
  }
  return {
    get: (key: string): Value => of(key).get(),
    set: (key: string, value: Value): void => of(key).set(value),
    observe: (key: string): Observable<Value> => of(key).observe(),
    /** Resets the value of one key, or of all. Observers stay subscribed. */
    reset(key?: string): void {
      for (const store of key ? [of(key)] : stores.values()) store.reset();
    },
  };
}
