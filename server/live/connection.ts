import type { WebSocket } from 'ws';
import type { WebSocketBroadcast, WebSocketData, WebSocketReply, WebsocketEventMessage } from '@/types/websocket';

/** A client's message: JSON as text, or MessagePack as bytes. */
export type Frame = string | Buffer;

/** How many messages are kept for a device that has lost its websocket. */
const REMEMBERED = 200;

/** One device's stream of numbered events. It outlives its websocket: the device can continue it over another. */
export class Connection {
  readonly id: string;
  readonly userId: string;
  readonly token: string;
  #socket?: WebSocket;
  #sequence = 0;
  #recent: string[] = [];
  /** What is to be sent and handled after a pause. Undefined unless the connection is paused. */
  #held?: (() => void)[];

  constructor(id: string, userId: string, token: string) {
    this.id = id;
    this.userId = userId;
    this.token = token;
  }

  get open() {
    return this.#socket !== undefined;
  }

  send(event: string, data: WebSocketData, broadcast: WebSocketBroadcast) {
    const message: WebsocketEventMessage = { event, data, broadcast, seq: this.#sequence++ };
    const text = JSON.stringify(message);
    this.#recent.push(text);
    if (this.#recent.length > REMEMBERED) this.#recent.shift();
    this.#transmit(text);
  }

  reply(reply: WebSocketReply) {
    this.#transmit(JSON.stringify(reply));
  }

  /** Whether all events from this number on are still kept. */
  remembers(sequence: number) {
    return sequence <= this.#sequence && sequence >= this.#sequence - this.#recent.length;
  }

  /** Continues over this websocket with the event of this number. */
  attach(socket: WebSocket, sequence: number, onMessage: (frame: Frame) => void) {
    this.#socket?.terminate();
    this.#socket = socket;
    for (const text of this.#recent.slice(this.#recent.length - (this.#sequence - sequence))) this.#transmit(text);
    socket.on('message', (data, isBinary) => {
      const frame = isBinary && Buffer.isBuffer(data) ? data : data.toString();
      this.#whenRunning(() => onMessage(frame));
    });
  }

  /** Gives false if the connection has already moved to another websocket. */
  detach(socket: WebSocket) {
    if (this.#socket !== socket) return false;
    this.#socket = undefined;
    this.#held &&= [];
    return true;
  }

  /** Ends the websocket without a closing message, as a failing network does. */
  cut() {
    this.#socket?.terminate();
  }

  close() {
    this.#socket?.close();
  }

  pause() {
    this.#held ??= [];
  }

  resume() {
    const held = this.#held ?? [];
    this.#held = undefined;
    for (const act of held) act();
  }

  #transmit(text: string) {
    const socket = this.#socket;
    if (socket) this.#whenRunning(() => socket.send(text));
  }

  #whenRunning(act: () => void) {
    if (this.#held) this.#held.push(act);
    else act();
  }
}
