/** Values that the app stores on this device, independent of any server. */
import { map, type Observable, of } from 'rxjs';
import { GLOBAL_IDENTIFIERS as KEYS, VL_TABLES } from '@/constants/database';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { GlobalModel } from '@/database/models/global';
import type { InfoModel } from '@/database/models/info';
import { sortBy, take, where } from '@/database/objects/conditions';
import { isStoredObject } from '@/utils/values';

interface LastViewedChannel {
  server_url: string;
  channel_id: string;
}

interface LastViewedThread {
  server_url: string;
  thread_id: string;
}

const globalRows = () => DatabaseManagerSingleton.appDatabase?.database.get<GlobalModel>(VL_TABLES.APP.GLOBAL);

/**
 * Gives undefined while the app's database isn't open.
 * @public
 */
export const queryGlobalValue = (key: string) => globalRows()?.query(where('id', key), take(1));

async function getValue(key: string): Promise<unknown> {
  await DatabaseManagerSingleton.whenOpen();
  return (await globalRows()?.findOptional(key))?.value;
}

const observeValue = (key: string): Observable<unknown> =>
  (globalRows()?.observe(key) ?? of(undefined)).pipe(map((row) => row?.value));

export async function getDeviceToken(): Promise<string> {
  try {
    return String((await getValue(KEYS.DEVICE_TOKEN)) || '');
  } catch {
    return '';
  }
}

export async function getOnboardingViewed(): Promise<boolean> {
  try {
    return Boolean(await getValue(KEYS.ONBOARDING));
  } catch {
    return false;
  }
}

/** A time that was never stored is 0, here and in `getLastAskedForReview`. */
export const getFirstLaunch = async () => Number(await getValue(KEYS.FIRST_LAUNCH)) || 0;

export const getLastAskedForReview = async () => Number(await getValue(KEYS.LAST_ASK_FOR_REVIEW)) || 0;

export const getDontAskForReview = async () => Boolean(await getValue(KEYS.DONT_ASK_FOR_REVIEW));

export const getLastViewedChannelIdAndServer = () => getRecord<LastViewedChannel>(KEYS.LAST_VIEWED_CHANNEL);

export const getLastViewedThreadIdAndServer = () => getRecord<LastViewedThread>(KEYS.LAST_VIEWED_THREAD);

async function getRecord<T extends object>(key: string): Promise<T | undefined> {
  const value = await getValue(key);
  return isStoredObject<T>(value) ? value : undefined;
}

/**
 * Whether the user has confirmed a warning that this server sends no push notifications. Takes the Base64 of its URL.
 */
export const getPushDisabledInServerAcknowledged = async (encodedServerUrl: string) =>
  Boolean(await getValue(KEYS.PUSH_DISABLED_ACK + encodedServerUrl));

/** @public */
export const observePushDisabledInServerAcknowledged = (encodedServerUrl: string): Observable<boolean> =>
  observeValue(KEYS.PUSH_DISABLED_ACK + encodedServerUrl).pipe(map(Boolean));

export const observeNotificationsOffered = (): Observable<boolean> =>
  observeValue(KEYS.NOTIFICATIONS_OFFERED).pipe(map(Boolean));

export const observeTutorialWatched = (tutorial: string): Observable<boolean> =>
  observeValue(tutorial).pipe(map(Boolean));

/**
 * The version of the app that started last. Resolves to undefined when none is recorded or the database can't be read.
 * @public
 */
export async function getLastInstalledVersion(): Promise<InfoModel | undefined> {
  try {
    const app = await DatabaseManagerSingleton.whenOpen();
    const versions = app?.database.get<InfoModel>(VL_TABLES.APP.INFO).query(sortBy('created_at', 'desc'), take(1));
    return (await versions?.fetch())?.[0];
  } catch {
    return undefined;
  }
}
