/**
 * Over HTTP/1.1 a browser has six connections to the host, for all chat servers together, and one of them brings the
 * push messages. So no server gets them all: one that hangs would hold up the others.
 */
const MOST_OF_A_SERVER = 4;

let protocol: string | undefined;

/** How many requests one server may have under way. */
export const mostConnections = () => (isShared() ? Number.POSITIVE_INFINITY : MOST_OF_A_SERVER);

/** Whether all requests share one connection, as they do since HTTP/2. */
function isShared() {
  protocol ||= [...performance.getEntriesByType('navigation'), ...performance.getEntriesByType('resource')]
    .map((entry) => ('nextHopProtocol' in entry ? String(entry.nextHopProtocol) : ''))
    .find(Boolean); // what comes out of a cache has none
  return protocol !== undefined && !protocol.startsWith('http/');
}
