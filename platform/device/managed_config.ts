import { AppState } from '@platform/react_native/app_state';
import { useSyncExternalStore } from 'react';
import { Listeners } from './listeners';

/** Settings that the host's owner makes for everybody who uses it. All values are texts, even "true". */
export type ManagedConfig = Record<string, string>;

const STORED = 'managed configuration';
const PATIENCE_MS = 3000; // the start of the app doesn't wait longer for the host

const listeners = new Listeners<ManagedConfig>();
let config: ManagedConfig | undefined;
let firstAnswer: Promise<void> | undefined;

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
  firstAnswer = undefined;
}

function subscribe(listener: () => void) {
  const subscription = addManagedConfigListener(listener);
  return () => subscription.remove();
}

function watchHost() {
  if (!firstAnswer) {
    firstAnswer = readFromHost();
    AppState.addEventListener('change', (state) => {
      if (state === 'active') void readFromHost();
    });
  }
  return firstAnswer;
}

async function readFromHost() {
  try {
    const response = await fetch('/managed', { signal: AbortSignal.timeout(PATIENCE_MS) });
    if (response.ok) keep(await response.json());
  } catch {
    // The host is away, or the phone is offline.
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
  config ??= JSON.parse(globalThis.localStorage?.getItem(STORED) ?? '{}') as ManagedConfig;
  return config;
}
