const NONE: ReadonlyMap<string, never> = new Map<string, never>();

/** Records that each belong to two ids, such as a channel's and a member's, found from either side. */
export class Links<Value> {
  readonly #left = new Map<string, Map<string, Value>>();
  readonly #right = new Map<string, Map<string, Value>>();

  get(left: string, right: string) {
    return this.#left.get(left)?.get(right);
  }

  has(left: string, right: string) {
    return this.get(left, right) !== undefined;
  }

  set(left: string, right: string, value: Value) {
    mapOf(this.#left, left).set(right, value);
    mapOf(this.#right, right).set(left, value);
    return value;
  }

  delete(left: string, right: string) {
    this.#right.get(right)?.delete(left);
    return this.#left.get(left)?.delete(right) ?? false;
  }

  /** All values of a left id, by their right ids. */
  ofLeft(left: string): ReadonlyMap<string, Value> {
    return this.#left.get(left) ?? NONE;
  }

  /** All values of a right id, by their left ids. */
  ofRight(right: string): ReadonlyMap<string, Value> {
    return this.#right.get(right) ?? NONE;
  }
}

function mapOf<Value>(maps: Map<string, Map<string, Value>>, id: string) {
  const map = maps.get(id) ?? new Map<string, Value>();
  maps.set(id, map);
  return map;
}
