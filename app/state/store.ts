import { BehaviorSubject, Observable } from 'rxjs';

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

/**
 * Creates a store that holds a value for each key, such as a server's URL or a file's id. It forgets keys that have the
 * initial value and that nobody observes.
 */
export function keyedStore<Value>(initial: Value) {
  const subjects = new Map<string, BehaviorSubject<Value>>();
  function of(key: string) {
    const subject = subjects.get(key) ?? new BehaviorSubject(initial);
    subjects.set(key, subject);
    return subject;
  }
  function forgetUnused(key: string) {
    const subject = subjects.get(key);
    if (subject && !subject.observed && subject.value === initial) subjects.delete(key);
  }
  function set(key: string, value: Value) {
    of(key).next(value);
    forgetUnused(key);
  }
  return {
    get: (key: string): Value => (subjects.has(key) ? of(key).value : initial),
    set,
    observe: (key: string): Observable<Value> =>
      new Observable((observer) => {
        const subscription = of(key).subscribe(observer);
        return () => {
          subscription.unsubscribe();
          forgetUnused(key);
        };
      }),
    /** Resets the value of one key, or of all. Observers stay subscribed. */
    reset(key?: string): void {
      for (const one of key ? [key] : subjects.keys()) set(one, initial);
    },
  };
}
