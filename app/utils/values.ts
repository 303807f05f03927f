/** Readers for values of uncertain type, from JSON or from a server. None of them throws. */

type Guard<T> = (value: unknown) => value is T;

/** How JSON begins. Most texts are none, and an error that is thrown and caught costs far more than a look. */
const JSON_BEGINNING = /^\s*([[{"]|-?\d+([.eE]|\s*$)|true|false|null)/;

/** Parses a JSON text. Any other value, and a text that isn't valid JSON, is returned unchanged. */
export function safeParseJSON(value: unknown): unknown {
  if (typeof value !== 'string' || !JSON_BEGINNING.test(value)) return value;
  try {
    return JSON.parse(value);
  } catch {
    return value;
  }
}

export const identity = <T>(value: T): T => value;

export const ensureNumber = (value: unknown) => (typeof value === 'number' ? value : 0);

export const ensureString = (value: unknown) => (typeof value === 'string' ? value : '');

/** The fields of a record, of any type. A value that isn't a record, such as a list, has none. */
export const fieldsOf = (value: unknown): Readonly<Record<string, unknown>> => (isRecord(value) ? value : {});

/** Whether the value is an object that is neither null nor a list. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Whether the value is an object or a list. Its type is taken on trust, as that of what this app has stored itself. */
export const isStoredObject = <T extends object>(value: unknown): value is T =>
  typeof value === 'object' && value !== null;

/** The records in a list from a server. Without a list the result is empty. */
export const recordsIn = <T>(list: readonly T[] | null | undefined): T[] =>
  Array.isArray(list) ? list.filter((entry: T) => isRecord(entry)) : [];

export const isArrayOf = <T>(value: unknown, guard: Guard<T>): value is T[] =>
  Array.isArray(value) && value.every((element) => guard(element));

export const isStringArray = (value: unknown): value is string[] =>
  isArrayOf(value, (element) => typeof element === 'string');

/** The text fields of an object or of its JSON. A field of another type counts as absent. */
export function readTexts(value: unknown): Record<string, string> | undefined {
  const record = safeParseJSON(value);
  if (!isRecord(record)) return undefined;
  return Object.fromEntries(
    Object.entries(record).filter((field): field is [string, string] => typeof field[1] === 'string'),
  );
}

export const isRecordOf = <T>(value: unknown, guard: Guard<T>): value is Record<string, T> =>
  typeof value === 'object' && value !== null && Object.values(value).every((entry) => guard(entry));

/** The record's own value for the key, never an inherited one such as `toString`. */
export const secureGetFromRecord = <T>(record: Readonly<Record<string, T>> | null | undefined, key: string) =>
  typeof record === 'object' && record !== null && Object.hasOwn(record, key) ? record[key] : undefined;

/** A copy of the record without that key. */
export function withoutKey<T>(record: Readonly<Record<string, T>>, key: string): Record<string, T> {
  const { [key]: _dropped, ...others } = record;
  return others;
}

/** Makes a function that reads the distinct values of one key, in the order of the records. */
export const pluckUnique =
  <K extends PropertyKey>(key: K) =>
  <V>(records: readonly Readonly<Record<K, V>>[]) => [...new Set(records.map((record) => record[key]))];

/** The ids of the user's teams or channels, from rows of `MyTeam` or `MyChannel`. */
export const membershipsToIdSet = (memberships: readonly { id: string }[]): Set<string> =>
  new Set(memberships.map(({ id }) => id));

/** The items by key, each group in the order of the list. */
export function groupBy<T>(items: readonly T[], keyOf: (item: T) => string): Map<string, T[]> {
  const groups = new Map<string, T[]>();
  for (const item of items) {
    const group = groups.get(keyOf(item));
    if (group) group.push(item);
    else groups.set(keyOf(item), [item]);
  }
  return groups;
}
