import { Listeners } from './listeners';

export interface NetworkState {
  reachable: boolean;
  /** "wifi", "cellular" and so on where the browser tells, else "unknown"; "none" without a network. */
  type: string;
}

/** Only some browsers have it: https://developer.mozilla.org/en-US/docs/Web/API/NetworkInformation */
interface Connection extends EventTarget {
  type?: string;
}

const listeners = new Listeners<NetworkState>();
let known: NetworkState | undefined;

/** Reachable unless the browser is sure that it is offline: a wrong "offline" would keep every connection closed. */
export function getNetworkState(): NetworkState {
  if (globalThis.navigator?.onLine === false) return { reachable: false, type: 'none' };
  const type = connection()?.type;
  return { reachable: true, type: type && type !== 'none' ? type : 'unknown' };
}

export function addNetworkListener(listener: (state: NetworkState) => void) {
  if (!known && globalThis.self) {
    known = getNetworkState();
    self.addEventListener('online', compare);
    self.addEventListener('offline', compare);
    connection()?.addEventListener('change', compare);
  }
  return listeners.add(listener);
}

function compare() {
  const next = getNetworkState();
  if (next.reachable === known?.reachable && next.type === known.type) return;
  known = next;
  listeners.tell(next);
}

const connection = () => (globalThis.navigator as { connection?: Connection } | undefined)?.connection;
