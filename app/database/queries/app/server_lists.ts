/** Subscriptions to the app's list of servers. */
import type { Subscription } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { ServersModel } from '@/database/models/server';
import { notEq, where } from '@/database/objects/conditions';

type Observer = (servers: ServersModel[]) => void;

const queryServers = () =>
  DatabaseManagerSingleton.appDatabase?.database.get<ServersModel>(VL_TABLES.APP.SERVERS).query();

/**
 * Gives the signed-in servers at once, and whenever one is added, removed, used or renamed. Returns undefined while the
 * app's database isn't open.
 */
export const subscribeActiveServers = (observer: Observer): Subscription | undefined =>
  queryServers()
    ?.extend(where('identifier', notEq('')))
    .observeWithColumns(['display_name', 'last_active_at'])
    .subscribe(observer);

/**
 * Gives all servers at once, and whenever one is added, removed, used or renamed. Returns undefined while the app's
 * database isn't open.
 */
export const subscribeAllServers = (observer: Observer): Subscription | undefined =>
  queryServers()?.observeWithColumns(['display_name', 'last_active_at']).subscribe(observer);
