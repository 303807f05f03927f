import { AppState } from '@platform/react_native/app_state';
import { useSyncExternalStore } from 'react';
import { Listeners } from './listeners';

/** Settings that the host's owner makes for everybody who uses it. All values are texts, even "true". */
export type ManagedConfig = Record<string, string>;

const STORED = 'managed configuration';
/** The host's answers have this header. What comes without it, such as a gateway's page, says nothing of the settings. */
const MARK = 'managed-settings';
const PATIENCE_MS = 3000; // the start of the app doesn't wait longer for the host
const MOST_PATIENCE_MS = 60_000;

const listeners = new Listeners<ManagedConfig>();
let config: ManagedConfig | undefined;
let firstTry: Promise<void> | undefined;
let nextTry: ReturnType<typeof setTimeout> | undefined;

/**
 * The first call waits for the host. When the host can't be reached, its last answer holds: else a restriction would
 * end by going offline.
 */
export async function getManagedConfig() {
  await watchHost();
  return getStoredConfig();
}

/** Calls the listener with the whole configuration whenever it has changed. */
export function addManagedConfigListener(listener: (config: ManagedConfig) => void) {
  void watchHost();
  return listeners.add(listener);
}

export const useManagedConfig = () => useSyncExternalStore(subscribe, getStoredConfig);

/** @internal */
export function resetManagedConfig() {
  listeners.reset();
  config = undefined;
  firstTry = undefined;
  clearTimeout(nextTry);
}

function subscribe(listener: () => void) {
  const subscription = addManagedConfigListener(listener);
  return () => subscription.remove();
}

function watchHost() {
  if (!firstTry) {
    firstTry = askHost();
    AppState.addEventListener('change', (state) => {
      if (state === 'active') void askHost();
    });
  }
  return firstTry;
}

/** Resolves after one try. If that fails, others follow in the background, at growing intervals. */
async function askHost(patience = PATIENCE_MS) {
  const hasAnswered = await readFromHost(patience);
  clearTimeout(nextTry);
  if (!hasAnswered) nextTry = setTimeout(askHost, patience, Math.min(2 * patience, MOST_PATIENCE_MS));
}

async function readFromHost(patience: number) {
  const signal = AbortSignal.timeout(patience);
  try {
    // As the page's preload asks, or that would be in vain.
    let response = await fetch('/managed', { signal }).catch(() => undefined);
    // The browser may have kept what a gateway once sent. `fetch` fails if that leads to a login elsewhere.
    if (!response?.headers.has(MARK)) response = await fetch('/managed', { cache: 'reload', signal });
    const settings = response.ok && response.headers.has(MARK) && asTexts(await response.json());
    if (settings) keep(settings);
    return Boolean(settings);
  } catch {
    return false; // the host is away, or the phone is offline
  }
}

function keep(next: ManagedConfig) {
  const text = JSON.stringify(next);
  if (text === JSON.stringify(getStoredConfig())) return;
  config = next;
  listeners.tell(next);
  localStorage.setItem(STORED, text); // last, since it throws when the device has no room
}

/** The host's last answer, also that of an earlier start. */
export function getStoredConfig(): ManagedConfig {
  config ??= readStored() ?? {};
  return config;
}

/** Whether the company forbids copying. */
export const isCopyForbidden = ({ copyAndPasteProtection } = getStoredConfig()) => copyAndPasteProtection === 'true';

function readStored() {
  try {
    return asTexts(JSON.parse(globalThis.localStorage?.getItem(STORED) ?? '{}'));
  } catch {
    return undefined; // it is damaged; the host's next answer replaces it
  }
}

/** Undefined for anything but a record. Values that are no text, number or switch are left out. */
function asTexts(settings: unknown): ManagedConfig | undefined {
  if (typeof settings !== 'object' || settings === null || Array.isArray(settings)) return undefined;
  const simple = Object.entries(settings).filter(([, value]) => value !== null && typeof value !== 'object');
  return Object.fromEntries(simple.map(([key, value]) => [key, String(value)]));
}
