export interface UnderWayLimits {
  /** The most messages of one server for one device. `total` is the limit for all that one caller sends. */
  sender: number;
  total: number;
}

const LIMITS: UnderWayLimits = { sender: 100, total: 5000 };

/** Counts the messages that wait for their claim or for the push service, so that a flood holds up no others. */
export class UnderWay {
  readonly #limits: UnderWayLimits;
  readonly #counts = new Map<string, number>();

  constructor(limits: Partial<UnderWayLimits> = {}) {
    this.#limits = { ...LIMITS, ...limits };
  }

  /**
   * Counts a message, and gives the function to call when it has arrived or failed. Gives undefined when there are too
   * many, but even a caller who has reached the limit may still send one to each device.
   */
  begin(caller: string, device: string, sender: string): (() => void) | undefined {
    const line = `${device} ${sender}`;
    const isFull = this.#count(caller) >= this.#limits.total;
    if (this.#count(line) >= this.#limits.sender || (isFull && this.#count(device))) return undefined;
    const names = [caller, device, line];
    this.#add(names, 1);
    return () => this.#add(names, -1);
  }

  #count = (name: string) => this.#counts.get(name) ?? 0;

  #add(names: string[], step: number) {
    for (const name of names) {
      const count = this.#count(name) + step;
      if (count) this.#counts.set(name, count);
      else this.#counts.delete(name);
    }
  }
}
