/*
 * Pairs the current team's id, read from the database, with whether apps are enabled on a server,
 * as two observables under the names that `CommandScope` gives their values.
 */
import type { Database } from '@/database/objects/database';
import { observeCurrentTeamId } from '@/database/queries/system';
import { AppsManagerSingleton } from '@/managers/apps_manager';

export interface CommandScope {
  serverUrl: string;
  currentTeamId: string;
  isAppsEnabled: boolean;
}

export const observeCommandScope = ({ database, serverUrl }: { database: Database; serverUrl: string }) => ({
  currentTeamId: observeCurrentTeamId(database),
  isAppsEnabled: AppsManagerSingleton.observeIsAppsEnabled(serverUrl),
});
