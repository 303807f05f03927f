/*
 * Turns changes of the connection and of the app's foreground state into the states of a notice.
 * The setters drop repeated values and translate real changes into events, `#tell` looks up the
 * event in `NEXT`, and `#enter` takes the step, starts a timer where the state has a delay and
 * reports it. An event without an entry for the current state changes nothing. The owner must call
 * `end` when it is done, or a running timer could still report.
 */
import { toMilliseconds } from '@/constants/duration';
import type { WebsocketConnectionState } from '@/managers/server_link';

export type NoticeState = 'hidden' | 'waiting' | 'shown' | 'restored';
type Event = 'connected' | 'lost' | 'returned' | 'left' | 'due';

/**
 * For example, `connected` leads from `shown` to `restored`, whose timer sends `due` after 1 s and
 * so leads to `hidden`.
 */
const NEXT: Record<NoticeState, Partial<Record<Event, NoticeState>>> = {
  hidden: { lost: 'shown', returned: 'waiting' },
  waiting: { connected: 'hidden', left: 'hidden', due: 'shown' },
  shown: { connected: 'restored', left: 'hidden' },
  restored: { lost: 'shown', left: 'hidden', due: 'hidden' },
};

/** Milliseconds after which these states end by themselves. */
const DELAYS: Partial<Record<NoticeState, number>> = {
  waiting: toMilliseconds({ seconds: 3 }),
  restored: toMilliseconds({ seconds: 1 }),
};

/**
 * Decides when to show the state of the connection. A loss shows at once, but connecting gets some time. One that is
 * being made at the beginning gets it only with `isPatient`.
 */
export class ConnectionNotice {
  #state: NoticeState = 'hidden';
  #timer?: ReturnType<typeof setTimeout>;
  #isConnected: boolean;
  #isActive: boolean;
  readonly #onChange: (state: NoticeState) => void;

  constructor(
    connection: WebsocketConnectionState,
    onChange: (state: NoticeState) => void,
    { isActive, isPatient = false }: { isActive: boolean; isPatient?: boolean },
  ) {
    this.#isConnected = connection === 'connected';
    this.#isActive = isActive;
    this.#onChange = onChange;
    // Entering a state here calls `onChange` before the constructor has returned.
    if (connection === 'connecting' && !isPatient) this.#enter('shown');
    else if (!this.#isConnected) this.#enter('waiting');
  }

  setConnection(connection: WebsocketConnectionState): void {
    const isConnected = connection === 'connected';
    // "connecting" and "not_connected" are the same here, so a change between them has no effect.
    if (isConnected === this.#isConnected) return;
    this.#isConnected = isConnected;
    if (isConnected) this.#tell('connected');
    else if (this.#isActive) this.#tell('lost');
  }

  setActive(isActive: boolean): void {
    if (isActive === this.#isActive) return;
    this.#isActive = isActive;
    if (!isActive) this.#tell('left');
    else if (!this.#isConnected) this.#tell('returned');
  }

  end(): void {
    clearTimeout(this.#timer);
  }

  #tell(event: Event): void {
    const next = NEXT[this.#state][event];
    if (next) this.#enter(next);
  }

  #enter(state: NoticeState): void {
    // Otherwise the `due` of an earlier `waiting` could arrive during a later one and cut its 3 s
    // short.
    clearTimeout(this.#timer);
    this.#state = state;
    const delay = DELAYS[state];
    if (delay) this.#timer = setTimeout(() => this.#tell('due'), delay);
    this.#onChange(state);
  }
}
