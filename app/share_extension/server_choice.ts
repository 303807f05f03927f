/** Chooses the server that a share goes to. Nothing of a server that has a lock shows before the lock was opened. */
import { Navigation } from '@platform/navigation/navigation';
import { AppState } from 'react-native';
import { firstValueFrom, map } from 'rxjs';
import { initializeSecurityManager } from '@/actions/remote/server';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { hasChannels } from '@/database/queries/app/channel_presence';
import { observeAllActiveServers } from '@/database/queries/app/servers';
import { Absence, LOCK_AFTER } from '@/managers/device_lock';
import { ManagedAppSingleton } from '@/managers/managed_config';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { openPicker, returnToShare } from './routes';
import { getShareExtensionState, setShareExtensionServerUrl, setShareExtensionState } from './state';

let isAsking = false;

/** The servers that the person is signed in to and whose databases are open. */
export const observeOpenServers = () =>
  observeAllActiveServers().pipe(
    map((servers) => servers.filter(({ url }) => url in DatabaseManagerSingleton.serverDatabases)),
  );

/** Begins with the server that was chosen before a reload, else with the one that was used last. */
export async function chooseFirstServer() {
  const servers = await firstValueFrom(observeOpenServers());
  const [latest] = servers.toSorted((one, other) => other.lastActiveAt - one.lastActiveAt);
  if (!latest) return setShareExtensionState({ stage: 'noServers' });
  if (!(await hasChannels())) return setShareExtensionState({ stage: 'noMemberships' });
  await initializeSecurityManager();
  await Navigation.whenFree();
  const first = servers.find(({ url }) => url === getShareExtensionState().choice?.serverUrl) ?? latest;
  const isChosen = await chooseServer(first.url);
  setShareExtensionState({ stage: 'ready' });
  if (!isChosen) openPicker('Servers');
}

/** Makes this the share's server. Gives false if its lock isn't opened, or if another server's prompt is still open. */
export async function chooseServer(serverUrl: string): Promise<boolean> {
  if (isAsking) return false;
  if (serverUrl !== getShareExtensionState().serverUrl && !(await unlock(serverUrl))) return false;
  SecurityManagerSingleton.setScreenCapturePolicy(serverUrl);
  setShareExtensionServerUrl(serverUrl);
  return true;
}

/** When the session on the chosen server ends, the person has to choose another one: none is chosen for them. */
export const followSessions = () =>
  observeOpenServers().subscribe((servers) => {
    const { serverUrl } = getShareExtensionState();
    if (!serverUrl || servers.some(({ url }) => url === serverUrl)) return;
    setShareExtensionServerUrl(undefined);
    if (!servers.length) setShareExtensionState({ stage: 'noServers' });
    void returnToShare();
  });

/** Locks the share again after a long absence, as the app does. */
export function followAbsence() {
  const hasLock = () => SecurityManagerSingleton.hasLock(getShareExtensionState().serverUrl);
  const absence = new Absence(() => hasLock() && Navigation.setLocked('share', true));
  return AppState.addEventListener('change', (state) => {
    if (absence.follow(state) >= LOCK_AFTER && hasLock()) void lockAgain();
  });
}

async function lockAgain() {
  const { serverUrl = '' } = getShareExtensionState();
  if (ManagedAppSingleton.isLockRequired()) await ManagedAppSingleton.handleDeviceAuthentication();
  else if (!(await unlock(serverUrl))) {
    setShareExtensionServerUrl(undefined);
    await returnToShare();
    openPicker('Servers');
  }
  Navigation.setLocked('share', false);
}

async function unlock(serverUrl: string) {
  isAsking = true;
  try {
    const isOpen = await SecurityManagerSingleton.authenticateWithBiometricsIfNeeded(serverUrl);
    setShareExtensionState({ refusedServerUrl: isOpen ? undefined : serverUrl });
    return isOpen;
  } finally {
    isAsking = false;
  }
}
