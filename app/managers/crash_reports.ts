/** Reports errors to the crash-reporting service, where the build switches it on. */
import { Platform } from '@platform/react_native/platform';
import { ClientError } from '@/client/rest/client_error';
import { BuildConfig } from '@/constants/build_config';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getConfig } from '@/database/queries/config';
import { getCurrentUser } from '@/database/queries/user';
import { logError, logWarning } from '@/utils/log';
import { getFullErrorMessage } from '@/utils/server/client_error';

/**
 * A type alone is erased when the code is built, so the kit isn't loaded with this module but by
 * the `import()` in `startKit`.
 */
type Kit = typeof import('@platform/device/crash_kit');

export const BREADCRUMB_UNCAUGHT_APP_ERROR = 'uncaught-app-error';
export const BREADCRUMB_UNCAUGHT_NON_ERROR = 'uncaught-non-error';

/**
 * The start of the kit, shared by all functions here. It is undefined until `initializeSentry`
 * gets past its checks, and resolves to undefined if the start failed. Hence `(await kit)?.` waits
 * for a start that is under way, and does nothing in the other two cases.
 */
let kit: Promise<Kit | undefined> | undefined;

export async function initializeSentry(): Promise<void> {
  if (!BuildConfig.SentryEnabled) return;
  const dsn = Platform.OS === 'ios' ? BuildConfig.SentryDsnIos : BuildConfig.SentryDsnAndroid;
  if (!dsn) {
    logWarning('Sentry is enabled, but not configured on this platform');
    return;
  }
  // The failure is caught before the promise is stored, so awaiting `kit` never throws. A second
  // call reuses the first start, even a failed one, since `??=` sees a promise and not its result.
  kit ??= startKit(dsn).catch((error) => {
    logWarning('Crash reports are not available', error);
    return undefined;
  });
  await kit;
}

/** Reports an error. A failed request (`ClientError`) isn't sent by itself, but as a breadcrumb of the next report. */
export async function captureUncaughtException(error: unknown, { isFatal }: { isFatal: boolean }): Promise<void> {
  if (!BuildConfig.SentryEnabled) return;
  if (!error) logWarning('captureUncaughtException called with missing arguments', error);
  else if (error instanceof ClientError) await addFailedRequest(error, { isFatal });
  else await captureException(error);
}

export async function captureException(error: unknown): Promise<void> {
  if (!BuildConfig.SentryEnabled) return;
  if (error) (await kit)?.captureException(error);
  else logWarning('captureException called with missing arguments', error);
}

/** Adds the server and its user to all further reports, but not the user's name and email address. */
export async function addSentryContext(serverUrl: string): Promise<void> {
  // If this runs before `initializeSentry` has set `kit`, the context is dropped and not added
  // later.
  const started = await kit;
  if (!started) return;
  try {
    const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
    const user = await getCurrentUser(database);
    started.setContext('User-Information', {
      userID: user?.id ?? 'currentUserId',
      email: '',
      username: '',
      locale: user?.locale ?? 'en',
      roles: user?.roles ?? 'multi-server-test-role',
    });
    // The user's context is set by now, so it stays in place if reading the configuration fails.
    const { BuildDate, BuildEnterpriseReady, BuildHash, BuildHashEnterprise, BuildNumber } = await getConfig(database);
    started.setContext('App-Build Information', { serverBuildHash: BuildHash, serverBuildNumber: BuildNumber });
    started.setContext('Server-Information', {
      config: { BuildDate, BuildEnterpriseReady, BuildHash, BuildHashEnterprise, BuildNumber },
      currentChannel: {},
      currentTeam: {},
    });
  } catch (error) {
    logError(`addSentryContext for serverUrl ${serverUrl}`, error);
  }
}

async function startKit(dsn: string) {
  const loaded = await import('@platform/device/crash_kit');
  // The filter is taken out of the options because only `maySend` needs it. The other options are
  // spread after the defaults and so can replace the environment and both rates, but not
  // `maySend`, which comes last. Without a filter the list is empty, and `maySend` answers false
  // for every level.
  const { severityLevelFilter = [], ...options } = BuildConfig.SentryOptions;
  loaded.startCrashKit({
    dsn,
    environment: 'production',
    tracesSampleRate: 0.2,
    sampleRate: 0.2,
    ...options,
    maySend: (level = '') => severityLevelFilter.includes(level),
  });
  return loaded;
}

async function addFailedRequest(error: ClientError, { isFatal }: { isFatal: boolean }) {
  const { server_error_id, status_code, url } = error;
  // Keeps only what follows the host: of a URL with the path `/api/v4/posts`, just `/api/v4/posts`
  // remains. If the pattern doesn't match, `exec` gives null, `path` is undefined and the
  // breadcrumb has no `url`.
  const [, path] = /^https?:\/\/[^/]+(\/.*)$/.exec(url) ?? [];
  try {
    // Spreading a falsy value adds no key, so an absent id, status or path leaves no empty entry
    // in `data`.
    (await kit)?.addBreadcrumb({
      category: server_error_id ? BREADCRUMB_UNCAUGHT_APP_ERROR : BREADCRUMB_UNCAUGHT_NON_ERROR,
      level: 'warning',
      message: getFullErrorMessage(error),
      data: {
        isFatal: String(isFatal),
        ...(server_error_id && { server_error_id }),
        ...(status_code && { status_code }),
        ...(path && { url: path }),
      },
    });
  } catch (failure) {
    logWarning('Failed to capture breadcrumb of non-error', failure);
  }
}
