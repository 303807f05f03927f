/** A JSON body from outside. A field that isn't what it should be counts as left out. */
export class Fields {
  /** The whole body, for bodies that aren't records. */
  readonly value: unknown;
  readonly #record: Record<string, unknown>;

  constructor(value: unknown) {
    this.value = value;
    this.#record = isRecord(value) ? value : {};
  }

  get all(): Readonly<Record<string, unknown>> {
    return this.#record;
  }

  has(name: string) {
    return this.#record[name] !== undefined;
  }

  text(name: string, otherwise = '') {
    const value = this.#record[name];
    return typeof value === 'string' ? value : otherwise;
  }

  number(name: string, otherwise = 0) {
    const value = this.#record[name];
    return typeof value === 'number' ? value : otherwise;
  }

  flag(name: string) {
    return this.#record[name] === true;
  }

  texts(name: string) {
    return textsOf(this.#record[name]);
  }

  record(name: string) {
    const value = this.#record[name];
    return isRecord(value) ? value : undefined;
  }

  fields(name: string) {
    return new Fields(this.#record[name]);
  }

  /** The texts of a body that is a list. */
  list() {
    return textsOf(this.value);
  }

  /** The records of a body that is a list. */
  records() {
    return Array.isArray(this.value) ? this.value.map((entry) => new Fields(entry)) : [];
  }

  /** Copies the named fields to `target`, except those whose type differs from the present value's. */
  patch<Target extends object>(target: Target, names: readonly (keyof Target & string)[]) {
    for (const name of names) {
      const value = this.#record[name];
      if (isLike(value, target[name])) target[name] = value;
    }
  }
}

/** A text that isn't JSON has no fields. */
export function parseFields(text: string) {
  try {
    return new Fields(JSON.parse(text));
  } catch {
    return new Fields(undefined);
  }
}

const isLike = <Value>(value: unknown, sample: Value): value is Value =>
  value !== null && typeof value === typeof sample && Array.isArray(value) === Array.isArray(sample);

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const recordsOf = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);

const textsOf = (value: unknown) =>
  Array.isArray(value) ? value.filter((entry): entry is string => typeof entry === 'string') : [];
