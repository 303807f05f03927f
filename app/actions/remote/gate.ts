/**
 * Whatever steers the app from outside its screens, such as a link or a notification, waits here while the app is
 * locked, and while the terms of the server on screen are unanswered.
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
import { mayCloseForms } from '@/navigation/unsaved_entries';
import { activateServer, initializeSecurityManager } from './server';

/**
 * Waits, switches to the server where it has to, and waits there. Tells whether something of it may be opened now.
 * Someone who is filling in a form is asked first.
 */
export async function reachServer(serverUrl: string, reason: Occasion): Promise<boolean> {
  if (!(await mayCloseForms())) return false;
  if (await staysOn(serverUrl)) return true;
  const isSignedIn = Object.hasOwn(DatabaseManagerSingleton.serverDatabases, serverUrl);
  return isSignedIn && (await activateServer(serverUrl, reason)) && staysOn(serverUrl);
}

/** Waits, and tells whether that server is on screen then: the person may have left it instead. */
export async function staysOn(serverUrl: string): Promise<boolean> {
  await passGate();
  return serverUrl === (await DatabaseManagerSingleton.getActiveServerUrl());
}

/** What comes at a start may be here before the screens have asked for the lock or the terms, so this asks itself. */
export async function passGate(): Promise<void> {
  await initializeSecurityManager();
  if (SecurityManagerSingleton.hasLock()) await whenInFront();
  if ((await areTermsDue()) && !NavigationStoreSingleton.isToSOpen()) await openToS();
  await Navigation.whenFree();
}

/** Only on its return does the app learn that it was away long enough to lock. */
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
  return database ? firstValueFrom(observeShowToS(database), { defaultValue: false }) : false;
}
