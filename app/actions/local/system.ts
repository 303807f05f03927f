/** Stores a server's configuration, and the app's own values about a server. */
import { attemptLocally } from '@/actions/attempt';
import { SYSTEM_IDENTIFIERS } from '@/constants/database';
import type { ConfigModel } from '@/database/models/config';
import type { Model } from '@/database/objects/model';
import { prepareMyPreferences } from '@/database/operator/preference';
import type { ServerDataOperator } from '@/database/operator/server_operator';
import { queryConfig } from '@/database/queries/config';
import type { GlobalThreadsTab } from '@/database/queries/system';
import type { ApiClientConfig } from '@/types/config';
import { type Settings, switchesCRT, truncateCrtRelatedTables } from './crt';
import { inPostTurn } from './post_turn';

/**
 * Stores preferences, the server's configuration or both. `isSwitched` tells that this has switched collapsed threads on
 * or off: all data that depends on these is gone then, and must be loaded again.
 */
export const storeSettings = (serverUrl: string, settings: Settings) =>
  attemptLocally('storeSettings', serverUrl, ({ database, operator }) =>
    inPostTurn(serverUrl, async () => {
      const isSwitched = await switchesCRT(database, settings);
      const models = await prepareSettings(operator, settings);
      if (isSwitched) await truncateCrtRelatedTables(serverUrl, operator, models);
      else await operator.batchRecords(models, 'storeSettings');
      return { isSwitched, models };
    }),
  );

/**
 * Prepares settings for the batch of a load, or none if they would switch collapsed threads: the user or an event has
 * switched these since the server was asked, and another load follows. Prepared records show to everybody at once, so an
 * open channel would ask for its posts in the former mode. Call it within `inPostTurn`.
 */
export const prepareLoadedSettings = async (operator: ServerDataOperator, settings: Settings): Promise<Model[]> =>
  (await switchesCRT(operator.database, settings)) ? [] : prepareSettings(operator, settings);

const prepareSettings = async (
  operator: ServerDataOperator,
  { preferences, hasAllPreferences, config }: Settings,
): Promise<Model[]> => [
  ...(preferences ? await prepareMyPreferences(operator, preferences, { sync: hasAllPreferences }) : []),
  ...(config ? await prepareConfig(operator, config) : []),
];

/** Stores changed settings of the server, and deletes those that it no longer has. */
export const storeConfig = (serverUrl: string, config: ApiClientConfig) => storeSettings(serverUrl, { config });

/** Prepares what `storeConfig` stores. */
export async function prepareConfig(operator: ServerDataOperator, config: ApiClientConfig): Promise<ConfigModel[]> {
  const stored = await queryConfig(operator.database).fetch();
  // Ignore values that are prepared but not written: the sync that prepared them may have failed.
  const written = new Map(stored.filter((row) => !row.changedColumns.length).map(({ id, value }) => [id, value]));
  const configs = rowsOf(config).filter(({ id, value }) => written.get(id) !== value);
  const configsToDelete = stored.flatMap(({ id, value }) => (Object.hasOwn(config, id) ? [] : { id, value }));
  if (!configs.length && !configsToDelete.length) return [];
  return operator.handleConfigs({ configs, configsToDelete, prepareRecordsOnly: true });
}

const rowsOf = (config: ApiClientConfig) => Object.entries(config).map(([id, value]) => ({ id, value }));

/** Hides the announcement with this text. One with another text will show. */
export const dismissAnnouncement = (serverUrl: string, announcementText: string) =>
  note('dismissing an announcement', serverUrl, {
    id: SYSTEM_IDENTIFIERS.LAST_DISMISSED_BANNER,
    value: announcementText,
  });

export const setGlobalThreadsTab = (serverUrl: string, tab: GlobalThreadsTab) =>
  note('setGlobalThreadsTab', serverUrl, { id: SYSTEM_IDENTIFIERS.GLOBAL_THREADS_TAB, value: tab });

/** Notes that the user was warned of an outdated server. With `reset`, the warning shows again. */
export const setLastServerVersionCheck = (serverUrl: string, { reset = false }: { reset?: boolean } = {}) =>
  note('setLastServerVersionCheck', serverUrl, {
    id: SYSTEM_IDENTIFIERS.LAST_SERVER_VERSION_CHECK,
    value: reset ? 0 : Date.now(),
  });

const note = (what: string, serverUrl: string, { id, value }: { id: string; value: string | number }) =>
  attemptLocally(`error on ${what}`, serverUrl, async ({ operator }) => {
    await operator.handleSystem({ systems: [{ id, value }], prepareRecordsOnly: false });
    return {};
  });
