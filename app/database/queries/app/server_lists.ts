/** The app's list of servers, for those who follow it. */
import type { Subscription } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { ServersModel } from '@/database/models/server';
import { notEq, where } from '@/database/objects/conditions';

type Observer = (servers: ServersModel[]) => void;

const queryServers = () =>
  DatabaseManagerSingleton.appDatabase?.database.get<ServersModel>(VL_TABLES.APP.SERVERS).query();

/** The signed-in ones, at once and whenever one comes, goes, is used or is renamed. Nothing without an app database. */
export const subscribeActiveServers = (observer: Observer): Subscription | undefined =>
  queryServers()
    ?.extend(where('identifier', notEq('')))
    .observeWithColumns(['display_name', 'last_active_at'])
    .subscribe(observer);

/** All of them, at once and whenever one comes, goes or is used. Nothing without an app database. */
export const subscribeAllServers = (observer: Observer): Subscription | undefined =>
  queryServers()?.observeWithColumns(['last_active_at']).subscribe(observer);
