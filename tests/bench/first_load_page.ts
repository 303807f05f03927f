/** The browser's part of `first-load`. */
import { filter, firstValueFrom } from 'rxjs';
import type { Client } from '@/client/rest/client';
import { General } from '@/constants';
import type { Engine } from '@/database/engine/protocol';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { observeIsSynced } from '@/database/queries/system';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { signIn as signInDevice, start as startDevice } from '../truth/device_page';
import { insertionsOf, openServerDatabase, time } from './bare_database';

/** Time for requests that still run after a load, though nobody needs them any more, in ms. */
const PAUSE = 2000;

let starting: Promise<Engine> | undefined;

/** Starts the device once for all loads. */
export const start = () => {
  starting ??= startDevice();
  return starting;
};

/** Signs in and waits until everything is stored. */
export async function signIn(url: string, name: string): Promise<void> {
  await signInDevice(url, name);
  const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(url);
  await firstValueFrom(observeIsSynced(database).pipe(filter(Boolean)));
}

/**
 * Times in ms from the login: until the first team's channels are listed, until everything is stored, and the same
 * through the bare engine.
 */
export async function timeFirstLoad(url: string) {
  const bareEngine = await start();
  const begin = performance.now();
  const listing = waitForList(url);
  await signIn(url, 'ann');
  const load = performance.now() - begin;
  const list = (await listing) - begin;

  const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(url);
  const insertions = await insertionsOf(database);
  const client = NetworkManagerSingleton.getClient(url);
  await leave(url);
  const bareDatabase = await openServerDatabase(bareEngine, 'bare.db');
  const bare = await time(async () => {
    await client.login('ann', 'secret');
    await fetchAll(client);
    await bareDatabase.call('batch', insertions);
  });
  await bareDatabase.delete();
  return { list, load, bare };
}

/** Gives the time at which a live query has first given channels with their places in the list. */
async function waitForList(url: string): Promise<number> {
  const database = DatabaseManagerSingleton.serverDatabases[url]?.database;
  if (!database) {
    await new Promise(requestAnimationFrame);
    return waitForList(url);
  }
  const sql = 'select count(*) as count from CategoryChannel p join MyChannel m on m.id = p.channel_id';
  return new Promise((resolve) => {
    const subscription = database
      .observeSelect<{ count: number }>(sql, [], { CategoryChannel: ['channel_id'], MyChannel: [] })
      .subscribe(([row]) => {
        if (!row?.count) return;
        resolve(performance.now());
        subscription.unsubscribe();
      });
  });
}

async function leave(url: string) {
  WebsocketManagerSingleton.invalidateClient(url);
  await DatabaseManagerSingleton.destroyServerDatabase(url);
  await new Promise((resolve) => setTimeout(resolve, PAUSE));
}

/** Asks for what a first load asks for. Memberships come page by page until one isn't full. */
async function fetchAll(client: Client) {
  const fetchMembers = async (page = 0): Promise<void> => {
    const members = await client.getAllMyChannelMembersFromAllTeams({
      page,
      perPage: General.CHANNEL_MEMBERS_CHUNK_SIZE,
    });
    if (members.length === General.CHANNEL_MEMBERS_CHUNK_SIZE) await fetchMembers(page + 1);
  };
  const fetchTeams = async () => {
    const teams = await client.getMyTeams();
    await Promise.all(teams.map(({ id }) => client.getCategories('me', id)));
  };
  await Promise.all([
    client.getClientConfigOld(),
    client.getMyPreferences(),
    client.getMe(),
    client.getMyTeamMembers(),
    client.getAllChannelsFromAllTeams({ lastDeleteAt: 0, includeDeleted: false }),
    fetchTeams(),
    fetchMembers(),
  ]);
}
