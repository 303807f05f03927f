import { DCMessageType } from './dc_message';
import type { Logger } from './logger';

export const signalingLockCheckIntervalMs = 50;

interface Channel {
  /** Whether it is negotiated and open. */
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

/** The right to make an offer. The server gives it to one side at a time, so that offers never cross. */
export class SignalingLock {
  readonly #channel: Channel;
  readonly #logger: Logger;
  #request?: Request;
  #retryTimer?: ReturnType<typeof setTimeout>;

  constructor(channel: Channel, logger: Logger) {
    this.#channel = channel;
    this.#logger = logger;
  }

  /** Resolves when the lock is held. Only one caller can wait at a time. */
  grab(timeoutMs: number) {
    return new Promise<void>((resolve, reject) => {
      if (this.#request) throw new Error('already waiting for lock');
      const timeout = setTimeout(() => this.cancel(new Error('timed out waiting for lock')), timeoutMs);
      this.#request = { since: performance.now(), timeout, resolve, reject };
      this.#ask();
    });
  }

  /** Takes the server's answer. A grant that comes too late is given back, or the server could never offer again. */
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

  /** Fails whoever waits. */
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
