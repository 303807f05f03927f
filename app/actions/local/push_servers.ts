import { EmmModule } from '@platform/device/emm_module';
import { Notifications } from '@platform/notifications/notifications';
import type { PushServer } from '@platform/notifications/push_settings';
import { combineLatest, distinctUntilChanged, map, Observable, of, type Subscription, switchMap } from 'rxjs';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { subscribeAllServers } from '@/database/queries/app/server_lists';
import { observeConfigValue } from '@/database/queries/config';
import { getIntlShape, t } from '@/i18n/messages';
import { logError } from '@/utils/log';

/**
 * Keeps the service worker's list of servers up to date: which may show notifications while the app is closed, what they
 * are called, and which of them have a lock.
 */
export const followPushServers = (): Subscription =>
  combineLatest([observeSignedIn(), observeAppLock()])
    .pipe(
      switchMap(([servers, isAppLocked]) =>
        servers.length ? combineLatest(servers.map((server) => observePushServer(server, { isAppLocked }))) : of([]),
      ),
      distinctUntilChanged((one, other) => JSON.stringify(one) === JSON.stringify(other)),
    )
    .subscribe({
      next: Notifications.setServers,
      error: (error) => logError('error on followPushServers', error),
    });

/** The title that a notification shows instead of its message, when a lock protects the message. */
export const coverTitle = () =>
  getIntlShape().formatMessage({ id: t('posts_view.newMsg'), defaultMessage: 'New Messages' });

const observeSignedIn = () =>
  new Observable<PushServer[]>((subscriber) =>
    subscribeAllServers((servers) =>
      subscriber.next(
        servers.flatMap(({ url, displayName, lastActiveAt }) => (lastActiveAt ? { url, name: displayName } : [])),
      ),
    ),
  );

const observeAppLock = () =>
  new Observable<boolean>((subscriber) => {
    const tell = () => subscriber.next(EmmModule.getStoredConfig().inAppPinCode === 'true');
    const listener = EmmModule.addListener(tell);
    tell();
    return () => listener.remove();
  });

const observePushServer = (server: PushServer, { isAppLocked }: { isAppLocked: boolean }): Observable<PushServer> =>
  (isAppLocked ? of(true) : observeMayHaveLock(server.url)).pipe(
    map((hasLock) => ({ ...server, cover: hasLock ? coverTitle() : undefined })),
  );

/** Emits whether the server demands a lock. Emits true while its configuration isn't known. */
function observeMayHaveLock(serverUrl: string) {
  const database = DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;
  if (!database) return of(true);
  const values = ['Version', 'MobileEnableBiometrics'].map((key) => observeConfigValue(database, key));
  return combineLatest(values).pipe(map(([version, biometrics]) => !version || biometrics === 'true'));
}
