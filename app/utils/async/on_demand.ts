import { logError } from '@/utils/log';

/** Loads code when it is first needed, and keeps it. */
export class OnDemand<Value> {
  /** Absent until it is loaded. */
  value?: Value;
  #loading?: Promise<void>;

  constructor(
    readonly name: string,
    readonly get: () => Promise<Value>,
  ) {}

  /** Never rejects. After a failure `value` stays undefined, and the next call tries again. */
  load() {
    this.#loading ??= this.get().then(
      (value) => {
        this.value = value;
      },
      (error: unknown) => {
        this.#loading = undefined;
        logError(`${this.name} can’t be loaded`, error);
      },
    );
    return this.#loading;
  }
}
