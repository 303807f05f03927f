import { DCMessageType } from './dc_message';
import type { Logger } from './logger';

export const signalingLockCheckIntervalMs = 50;

interface Channel {
  /** Whether the data channel is set up and open. */
  isReady(): boolean;
  isClosed(): boolean;
  /** Never fails. */
  send(type: DCMessageType): void;
}

interface Request {
  since: number;
  timeout: ReturnType<typeof setTimeout>;
  resolve(): void;
  reject(error: Error): void;
}

/** The server's lock for making an offer. Only one side can hold it at a time, so that two offers never cross. */
export class SignalingLock {
  readonly #channel: Channel;
  readonly #logger: Logger;
  #request?: Request;
  #retryTimer?: ReturnType<typeof setTimeout>;

  constructor(channel: Channel, logger: Logger) {
    this.#channel = channel;
    this.#logger = logger;
  }

  /** Resolves when the lock is held. Throws if another caller is waiting for it. */
  grab(timeoutMs: number) {
    return new Promise<void>((resolve, reject) => {
      if (this.#request) throw new Error('already waiting for lock');
      const timeout = setTimeout(() => this.cancel(new Error('timed out waiting for lock')), timeoutMs);
      this.#request = { since: performance.now(), timeout, resolve, reject };
      this.#ask();
    });
  }

  /**
   * Handles the server's answer to a request for the lock. If nobody waits for it any more the lock is released, since
   * otherwise the server could never make an offer.
   */
  handleAnswer(isGranted: boolean) {
    if (!isGranted) {
      if (this.#request) this.#askLater();
      return;
    }
    const request = this.#takeRequest();
    if (!request) return this.release();
    const waited = Math.round(performance.now() - request.since);
    this.#logger.logDebug(`RTCPeer.grabSignalingLock: lock acquired in ${waited}ms`);
    request.resolve();
  }

  release() {
    if (this.#channel.isReady()) this.#channel.send(DCMessageType.Unlock);
  }

  /** Rejects the promise of a caller who is waiting for the lock. */
  cancel(error: Error) {
    this.#takeRequest()?.reject(error);
  }

  #ask() {
    if (this.#channel.isReady()) this.#channel.send(DCMessageType.Lock);
    else if (this.#channel.isClosed()) this.#logger.logDebug('RTCPeer.enqueueLockMsg: dc closed or closing, returning');
    else this.#askLater();
  }

  #askLater() {
    clearTimeout(this.#retryTimer);
    this.#retryTimer = setTimeout(() => this.#ask(), signalingLockCheckIntervalMs);
  }

  #takeRequest() {
    const request = this.#request;
    this.#request = undefined;
    clearTimeout(request?.timeout);
    clearTimeout(this.#retryTimer);
    return request;
  }
}
