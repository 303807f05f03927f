import type { RtpPacket } from 'werift';

interface Listener {
  onPacket?(packet: RtpPacket): void;
  onEnd(): void;
}

/** The packets of one microphone or screen, on their way to everybody else. */
export class Feed {
  readonly kind: 'audio' | 'video';
  readonly #listeners = new Set<Listener>();

  constructor(kind: 'audio' | 'video') {
    this.kind = kind;
  }

  /** Returns a function that removes the listener. */
  listen(listener: Listener) {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  write(packet: RtpPacket) {
    for (const listener of this.#listeners) listener.onPacket?.(packet);
  }

  end() {
    for (const listener of this.#listeners) listener.onEnd();
    this.#listeners.clear();
  }
}
