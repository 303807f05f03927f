import { Turns } from './turns';

/** Over HTTP/1.1 a browser has six connections to the host. One brings the push messages, and one is for pictures. */
const CONNECTIONS = 4;
/**
 * The most connections that stay free for other servers without a request. Else servers that hang would hold up all.
 */
const MOST_KEPT_FREE = 2;

const servers = new Set<ServerTurns>();
let protocol: string | undefined;

/** The turns of a server's requests, which leave the other servers some of the browser's connections. */
export class ServerTurns extends Turns {
  constructor() {
    super(() => this.most);
    servers.add(this);
  }

  override async run<T>(signal: AbortSignal, work: () => Promise<T>): Promise<T> {
    try {
      return await super.run(signal, work);
    } finally {
      for (const server of servers) server.startWaiting();
    }
  }

  end() {
    servers.delete(this);
  }

  /**
   * How many requests of this server may be under way now. Always at least one, so that it never waits for the other
   * servers alone.
   */
  get most(): number {
    if (isShared()) return Number.POSITIVE_INFINITY;
    const others = [...servers].filter((server) => server !== this);
    const taken = others.reduce((sum, { running }) => sum + running, 0);
    const idle = others.filter(({ running }) => !running).length;
    return Math.max(1, CONNECTIONS - taken - Math.min(idle, MOST_KEPT_FREE));
  }
}

/** Whether all requests share one connection, as they do since HTTP/2. */
export function isShared(): boolean {
  protocol ||= [...performance.getEntriesByType('navigation'), ...performance.getEntriesByType('resource')]
    .map((entry) => ('nextHopProtocol' in entry ? String(entry.nextHopProtocol) : ''))
    .find(Boolean); // a file that comes out of a cache has no protocol
  return protocol !== undefined && !protocol.startsWith('http/');
}
