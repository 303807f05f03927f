/** Tells whether the user is in any channel of a team. Direct and group messages don't count. */
import { distinctUntilChanged, map, type Observable, of } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { ChannelModel } from '@/database/models/channel';
import { queryAllActiveServers } from './servers';

const { CHANNEL, MY_CHANNEL, TEAM } = VL_TABLES.SERVER;

/** Finds one such channel at most. Gives undefined when the server's database isn't open. */
export const queryHasChannels = (serverUrl: string) =>
  DatabaseManagerSingleton.serverDatabases[serverUrl]?.database.get<ChannelModel>(CHANNEL).querySql(
    `select c.* from Channel c join MyChannel m on m.id = c.id join Team t on t.id = c.team_id
     where c.delete_at = 0 limit 1`,
    [],
    [CHANNEL, MY_CHANNEL, TEAM],
  );

/** Resolves to false when the database can't be read. */
export async function getServerHasChannels(serverUrl: string): Promise<boolean> {
  const channels = await queryHasChannels(serverUrl)
    ?.fetch()
    .catch(() => []);
  return Boolean(channels?.length);
}

export const observeServerHasChannels = (serverUrl: string): Observable<boolean> =>
  (queryHasChannels(serverUrl)?.observe() ?? of([])).pipe(
    map((channels) => channels.length > 0),
    distinctUntilChanged(),
  );

/** Whether there is such a channel on any server that the user is signed in to. */
export async function hasChannels(): Promise<boolean> {
  const servers = await queryAllActiveServers()
    ?.fetch()
    .catch(() => []);
  const answers = await Promise.all((servers ?? []).map(({ url }) => getServerHasChannels(url)));
  return answers.includes(true);
}
