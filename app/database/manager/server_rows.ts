/** Finds the rows of the app's `Servers` table. */
import { VL_TABLES } from '@/constants/database';
import type { ServersModel } from '@/database/models/server';
import { notEq, sortBy, take, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';

export const serverRows = (app: Database) => app.get<ServersModel>(VL_TABLES.APP.SERVERS);

export const findServer = async (app: Database, url: string): Promise<ServersModel | undefined> =>
  (await serverRows(app).query(where('url', url), take(1)).fetch())[0];

/** An empty identifier finds nothing, since every logged-out server has one. */
export const findServerByIdentifier = async (app: Database, identifier: string): Promise<ServersModel | undefined> =>
  identifier ? (await serverRows(app).query(where('identifier', identifier), take(1)).fetch())[0] : undefined;

/** The signed-in server that was used last. */
export const findActiveServer = async (app: Database): Promise<ServersModel | undefined> =>
  (
    await serverRows(app)
      .query(where('identifier', notEq('')), sortBy('last_active_at', 'desc'), take(1))
      .fetch()
  )[0];
