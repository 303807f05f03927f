/**
 * Links and notifications call these functions before they open anything. They wait until the app is unlocked and the
 * user has answered the active server's terms of service.
 */

import { Navigation } from '@platform/navigation/navigation';
import { AppState } from 'react-native';
import { firstValueFrom } from 'rxjs';
import type { Occasion } from '@/client/rest/metrics';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { observeShowToS } from '@/database/queries/terms';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { openToS } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { activateServer, initializeSecurityManager } from './server';

/**
 * Waits at the gate, switches to the server if needed, and waits there again. Resolves to false if the server may not
 * be opened, or if the user left it instead of unlocking it.
 */
export async function reachServer(serverUrl: string, reason: Occasion): Promise<boolean> {
  const wasThere = await isActive(serverUrl);
  const isThere = await staysOn(serverUrl);
  if (wasThere || isThere) return isThere;
  const isSignedIn = Object.hasOwn(DatabaseManagerSingleton.serverDatabases, serverUrl);
  return isSignedIn && (await activateServer(serverUrl, reason)) && staysOn(serverUrl);
}

/**
 * Waits at the gate. Resolves to false if another server is active afterwards: the user may have left this one instead
 * of unlocking it.
 */
export async function staysOn(serverUrl: string): Promise<boolean> {
  await passGate();
  return isActive(serverUrl);
}

/** Waits at the gate. Resolves to false if the user left the active server instead of unlocking it. */
export const staysHere = async () => staysOn((await DatabaseManagerSingleton.getActiveServerUrl()) ?? '');

const isActive = async (serverUrl: string) => serverUrl === (await DatabaseManagerSingleton.getActiveServerUrl());

/**
 * Waits until the app is unlocked and the user has answered the terms of service. At a start, no screen may have asked
 * for either yet, so this function asks.
 */
export async function passGate(): Promise<void> {
  await initializeSecurityManager();
  if (SecurityManagerSingleton.hasLock()) await whenInFront();
  if ((await areTermsDue()) && !NavigationStoreSingleton.isToSOpen()) await openToS();
  await Navigation.whenFree();
}

/** Waits until the app is in front again, since it only then notices that it was away long enough to lock. */
async function whenInFront() {
  if (AppState.currentState !== 'background') return;
  await new Promise<void>((resolve) => {
    const subscription = AppState.addEventListener('change', (state) => {
      if (state !== 'active') return;
      subscription.remove();
      resolve();
    });
  });
}

async function areTermsDue() {
  const serverUrl = await DatabaseManagerSingleton.getActiveServerUrl();
  const database = serverUrl && DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;
  return database ? firstValueFrom(observeShowToS(database, serverUrl), { defaultValue: false }) : false;
}
