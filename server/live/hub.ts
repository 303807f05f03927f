import { randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { WebSocketBroadcast, WebSocketData, WebSocketHello } from '@/types/websocket';
import { Connection, type Frame } from './connection';

/** How long a connection without a websocket is kept for its device, in milliseconds. */
const KEPT = 5 * 60_000;

/** The connection that a device wants to continue, and its next event's number. Without an id it gets a new one. */
export interface ResumePoint {
  connectionId: string;
  sequence: number;
}

interface HubEvents {
  /** Whether a message is for this user. */
  hears(userId: string, broadcast: WebSocketBroadcast): boolean;
  onMessage(connection: Connection, frame: Frame): void;
  /** The connection has lost its websocket. The device may come back with another. */
  onLoss(connection: Connection): void;
  /** A user's first device has connected, or the last one has gone. */
  onPresence(userId: string): void;
  version(): string;
}

/** Brings events to the devices that should hear them. */
export class Hub {
  readonly #events: HubEvents;
  readonly #connections = new Map<string, Connection>();
  readonly #forgetting = new Map<Connection, NodeJS.Timeout>();
  /** The users whose connections are paused; "" stands for everybody. */
  readonly #paused = new Set<string>();

  constructor(events: HubEvents) {
    this.#events = events;
  }

  send(event: string, data: WebSocketData, broadcast: WebSocketBroadcast = {}) {
    for (const connection of this.#connections.values()) {
      const { omit_connection_id, connection_id = connection.id } = broadcast;
      if (connection.id === omit_connection_id || (connection_id && connection.id !== connection_id)) continue;
      if (this.#events.hears(connection.userId, broadcast)) connection.send(event, data, broadcast);
    }
  }

  /** True even if the user's device has lost its websocket a moment ago. */
  isListening(userId: string) {
    return this.#of(userId).length > 0;
  }

  isPresent(userId: string) {
    return this.#of(userId).some(({ open }) => open);
  }

  /** Continues a device's connection. If it has missed more events than are kept, it gets a new one. */
  connect(socket: WebSocket, userId: string, { token, resumeAt }: { token: string; resumeAt: ResumePoint }) {
    const known = this.#connections.get(resumeAt.connectionId);
    const resumed = known?.token === token && known.remembers(resumeAt.sequence) ? known : undefined;
    const connection = resumed ?? new Connection(randomUUID(), userId, token);
    const wasPresent = this.isPresent(userId);
    this.#connections.set(connection.id, connection);
    clearTimeout(this.#forgetting.get(connection));
    if (this.#paused.has('') || this.#paused.has(userId)) connection.pause();

    connection.attach(socket, resumed ? resumeAt.sequence : 0, (frame) => this.#events.onMessage(connection, frame));
    socket.on('close', () => this.#lose(connection, socket));
    const hello: WebSocketHello = { connection_id: connection.id, server_version: this.#events.version() };
    connection.send(WebsocketEvents.HELLO, { ...hello }, { user_id: userId });
    if (!wasPresent) this.#events.onPresence(userId);
    return connection;
  }

  /** Closes the connections of a session that has ended. */
  endSession(token: string) {
    for (const connection of this.#connections.values()) {
      if (connection.token !== token) continue;
      connection.close();
      this.#connections.delete(connection.id);
    }
  }

  drop(userId?: string) {
    for (const connection of this.#of(userId)) connection.cut();
  }

  pause(userId?: string) {
    this.#paused.add(userId ?? '');
    for (const connection of this.#of(userId)) connection.pause();
  }

  resume(userId?: string) {
    if (userId) this.#paused.delete(userId);
    else this.#paused.clear();
    for (const connection of this.#of(userId)) connection.resume();
  }

  /** Like `drop`, but the devices can't continue their connections. */
  forget(userId?: string) {
    for (const connection of this.#of(userId)) {
      clearTimeout(this.#forgetting.get(connection));
      this.#forgetting.delete(connection);
      this.#connections.delete(connection.id);
      connection.cut();
    }
  }

  reset() {
    this.#paused.clear();
    this.forget();
  }

  #lose(connection: Connection, socket: WebSocket) {
    if (!connection.detach(socket)) return;
    const forget = () => {
      this.#connections.delete(connection.id);
      this.#forgetting.delete(connection);
    };
    if (this.#connections.has(connection.id)) this.#forgetting.set(connection, setTimeout(forget, KEPT).unref());
    this.#events.onLoss(connection);
    if (!this.isPresent(connection.userId)) this.#events.onPresence(connection.userId);
  }

  #of(userId?: string) {
    const connections = [...this.#connections.values()];
    return userId ? connections.filter((connection) => connection.userId === userId) : connections;
  }
}
