// `deriveEach` works out a result for each item of a long list and keeps it up to date. After a write, it only reads
// and derives again what that write changed.
import { Observable, type Subscriber, type Subscription } from 'rxjs';
import type { Changes } from './changes';
import type { Database } from './database';
import type { BatchLookup, Lookup } from './lookups';
import { Model } from './model';

/** Gives undefined when the store has no value, and while the value isn't read yet. */
export type Get = <V>(lookup: Lookup<V>, key: string) => V | undefined;

/** Works out an item's result. `last` is its result so far. An item for which this gives undefined is left out. */
export type Derive<Item, Result> = (item: Item, get: Get, last?: Result) => Result | undefined;

/**
 * Emits the results of a list's items, in the list's order, once every item has its result.
 *
 * `derive` takes values from the store with `get`. While one of them isn't read yet, the result of `derive` is ignored.
 * `derive` runs again when such a value has been read, and whenever one of its values changes. The keys that all items
 * ask of one lookup are read together. A result stays the same object until a value that it was derived from changes.
 */
export const deriveEach = <Item, Result>(
  database: Database,
  lists: Observable<readonly Item[]>,
  derive: Derive<Item, Result>,
): Observable<Result[]> =>
  new Observable((subscriber) => {
    const derivation = new Derivation(database, derive, subscriber);
    subscriber.add(() => derivation.close());
    subscriber.add(
      database.changes.subscribe({
        next: (changes) => derivation.hear(changes),
        complete: () => subscriber.complete(),
      }),
    );
    return lists.subscribe({ next: (items) => derivation.list(items), error: (error) => subscriber.error(error) });
  });

interface Reader<Item, Result> {
  item: Item;
  result?: Result;
  /** The values that its last run of `derive` asked for. */
  slots: Slot<Reader<Item, Result>>[];
  /** The newest list that holds the item. */
  list: readonly Item[];
}

/** One value that items have asked for: a key of a lookup. It is dropped when no item asks for it any more. */
interface Slot<R> {
  lookup: Lookup<unknown>;
  key: string;
  readers: Set<R>;
  isRead: boolean;
  value?: unknown;
  /**
   * What `value` contained when it was read. The next reading is compared with this: records change in place, so
   * `value` itself already has the change.
   */
  contents?: unknown[];
  subscription?: Subscription;
}

class Derivation<Item, Result> {
  readonly #readers = new Map<Item, Reader<Item, Result>>();
  readonly #slots = new Map<Lookup<unknown>, Map<string, Slot<Reader<Item, Result>>>>();
  /** Slots to read from the store. */
  readonly #stale = new Set<Slot<Reader<Item, Result>>>();
  /** Items for which `derive` has to run. */
  readonly #due = new Set<Reader<Item, Result>>();
  /** Items that asked for a value that isn't read yet. */
  readonly #waiting = new Set<Reader<Item, Result>>();
  /** Slots that an item has stopped asking for. `#finish` drops those that no item uses any more. */
  readonly #left = new Set<Slot<Reader<Item, Result>>>();
  #listed: Reader<Item, Result>[] = [];
  #nextList?: readonly Item[];
  #hasNews = false;
  #isWorking = false;

  constructor(
    readonly database: Database,
    readonly derive: Derive<Item, Result>,
    readonly subscriber: Subscriber<Result[]>,
  ) {}

  list(items: readonly Item[]): void {
    this.#nextList = items;
    void this.#work();
  }

  hear(changes: Changes): void {
    for (const [lookup, slots] of this.#slots) {
      if (!('read' in lookup)) continue;
      for (const key of touchedKeys(this.database, lookup, changes) ?? slots.keys()) {
        const slot = slots.get(key);
        if (slot) this.#stale.add(slot);
      }
    }
    if (this.#stale.size) void this.#work();
  }

  close(): void {
    for (const slots of this.#slots.values()) for (const slot of slots.values()) slot.subscription?.unsubscribe();
  }

  /**
   * Reads and derives until nothing is left to do. A newer list waits until the current one is complete: otherwise a
   * steady flow of new messages would keep the list from ever being emitted.
   */
  async #work(): Promise<void> {
    if (this.#isWorking) return;
    this.#isWorking = true;
    try {
      while (!this.subscriber.closed) {
        if (this.#nextList && !this.#waiting.size) this.#adopt(this.#nextList);
        else if (!this.#stale.size && !this.#due.size) break;
        await this.#readStale();
        if (this.subscriber.closed) break;
        for (const reader of take(this.#due)) this.#run(reader);
        if (!this.#waiting.size) this.#finish();
      }
    } catch (error) {
      this.#fail(error);
    }
    this.#isWorking = false;
  }

  #adopt(list: readonly Item[]): void {
    this.#nextList = undefined;
    this.#hasNews = true;
    const before = this.#listed;
    this.#listed = list.map((item) => {
      const reader = this.#readers.get(item) ?? this.#addReader(item);
      reader.list = list;
      return reader;
    });
    for (const reader of before) {
      if (reader.list === list) continue;
      this.#readers.delete(reader.item);
      this.#due.delete(reader);
      this.#leaveSlots(reader);
    }
  }

  #addReader(item: Item): Reader<Item, Result> {
    const reader = { item, slots: [], list: [] };
    this.#readers.set(item, reader);
    this.#due.add(reader);
    return reader;
  }

  #leaveSlots(reader: Reader<Item, Result>): void {
    for (const slot of reader.slots) {
      slot.readers.delete(reader);
      if (!slot.readers.size) this.#left.add(slot);
    }
    reader.slots = [];
  }

  async #readStale(): Promise<void> {
    const stale = take(this.#stale);
    const reads = [...this.#slots.keys()].map(async (lookup) => {
      const slots = stale.filter((slot) => slot.lookup === lookup);
      if (!slots.length || !('read' in lookup)) return;
      const keys = slots.map(({ key }) => key);
      const values = await lookup.read(this.database, keys);
      for (const slot of slots) this.#compare(slot, values.get(slot.key));
    });
    await Promise.all(reads);
  }

  #compare(slot: Slot<Reader<Item, Result>>, value: unknown): void {
    const { contents: before } = slot;
    const contents = contentsOf(value);
    if (before?.length === contents.length && contents.every((part, index) => part === before[index])) return;
    slot.contents = contents;
    this.#fill(slot, value);
  }

  #fill(slot: Slot<Reader<Item, Result>>, value: unknown): void {
    slot.value = value;
    slot.isRead = true;
    for (const reader of slot.readers) this.#due.add(reader);
  }

  #run(reader: Reader<Item, Result>): void {
    this.#leaveSlots(reader);
    let isWhole = true;
    const get: Get = <V>(lookup: Lookup<V>, key: string) => {
      const slot = this.#slots.get(lookup)?.get(key) ?? this.#addSlot(lookup, key);
      slot.readers.add(reader);
      reader.slots.push(slot);
      isWhole &&= slot.isRead;
      return slot.value as V | undefined;
    };
    const result = this.derive(reader.item, get, reader.result);
    if (!isWhole) {
      this.#waiting.add(reader);
      return;
    }
    this.#waiting.delete(reader);
    this.#hasNews ||= result !== reader.result;
    reader.result = result;
  }

  #addSlot(lookup: Lookup<unknown>, key: string): Slot<Reader<Item, Result>> {
    const slot: Slot<Reader<Item, Result>> = { lookup, key, readers: new Set(), isRead: false };
    this.#slots.set(lookup, (this.#slots.get(lookup) ?? new Map()).set(key, slot));
    if ('read' in lookup) {
      this.#stale.add(slot);
      return slot;
    }
    slot.subscription = lookup.observe(this.database, key).subscribe({
      next: (value) => {
        this.#fill(slot, value);
        void this.#work();
      },
      error: (error) => this.#fail(error),
    });
    return slot;
  }

  #finish(): void {
    for (const slot of take(this.#left)) {
      if (slot.readers.size) continue;
      slot.subscription?.unsubscribe();
      this.#slots.get(slot.lookup)?.delete(slot.key);
      this.#stale.delete(slot);
    }
    if (!this.#hasNews) return;
    this.#hasNews = false;
    this.subscriber.next(this.#listed.map(({ result }) => result).filter((result) => result !== undefined));
  }

  #fail(error: unknown): void {
    if (this.database.closed) this.subscriber.complete();
    else this.subscriber.error(error);
  }
}

/** The keys whose values a write may have changed, or undefined when any key may be concerned. */
function touchedKeys(database: Database, { keyColumns }: BatchLookup<unknown>, changes: Changes) {
  const keys: string[] = [];
  for (const [table, column] of Object.entries(keyColumns)) {
    const changed = changes.tables.get(table);
    if (!changed) continue;
    if (changed.unknown || column === null) return undefined;
    const index = database.get(table).columns.indexOf(column);
    for (const { before, after } of changed.rows.values()) {
      if (before) keys.push(String(before[index]));
      if (after) keys.push(String(after[index]));
    }
  }
  return keys;
}

function contentsOf(value: unknown): unknown[] {
  if (value instanceof Model) return [value, ...value.row.stored];
  return typeof value === 'object' && value !== null ? Object.values(value).flatMap(contentsOf) : [value];
}

/** Empties the set and gives what it held. */
function take<T>(set: Set<T>): T[] {
  const all = [...set];
  set.clear();
  return all;
}
