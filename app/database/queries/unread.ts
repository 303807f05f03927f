/** What the badges that reach beyond one channel count, for each server. */
import { combineLatest, map, type Subscription } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { MyChannelModel } from '@/database/models/my_channel';
import { gt, on, or, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import type { ApiChannelNotifyProps } from '@/types/channel';
import { observeMutedNotifyProps } from './channel';
import { getIsCRTEnabled } from './crt';
import { queryMyTeams } from './team';
import { observeThreadMentionCount, observeUnreadsAndMentionsInTeam, queryThreads } from './thread';

export interface ServerMentions {
  /** Of channels with something unread that aren't archived. */
  myChannels: MyChannelModel[];
  threadMentionCount: number;
}

export interface ServerUnreadAndMentions extends ServerMentions {
  /** Of muted channels, by id. */
  settings: Record<string, Partial<ApiChannelNotifyProps> | undefined>;
  threadUnreads: boolean;
}

const databaseOf = (serverUrl: string): Database | undefined =>
  DatabaseManagerSingleton.serverDatabases[serverUrl]?.database;

const queryMyChannels = (database: Database) =>
  database
    .get<MyChannelModel>(VL_TABLES.SERVER.MY_CHANNEL)
    .query(
      or(where('is_unread', true), where('mentions_count', gt(0))),
      on(VL_TABLES.SERVER.CHANNEL, where('delete_at', 0)),
    );

/** Gives nothing when the server has no open database. */
export function subscribeServerUnreadAndMentions(
  serverUrl: string,
  callback: (state: ServerUnreadAndMentions) => void,
): Subscription | undefined {
  const database = databaseOf(serverUrl);
  if (!database) return undefined;
  return combineLatest([
    queryMyChannels(database).observeWithColumns(['is_unread', 'mentions_count']),
    observeMutedNotifyProps(database),
    observeUnreadsAndMentionsInTeam(database, { includeDmGm: true }),
  ])
    .pipe(
      map(([myChannels, settings, { unreads, mentions }]) => ({
        myChannels,
        settings,
        threadUnreads: unreads,
        threadMentionCount: mentions,
      })),
    )
    .subscribe(callback);
}

export const subscribeUnreadAndMentionsByServer = (
  serverUrl: string,
  callback: (serverUrl: string, state: ServerUnreadAndMentions) => void,
): Subscription | undefined => subscribeServerUnreadAndMentions(serverUrl, (state) => callback(serverUrl, state));

export function subscribeMentionsByServer(
  serverUrl: string,
  callback: (serverUrl: string, state: ServerMentions) => void,
): Subscription | undefined {
  const database = databaseOf(serverUrl);
  if (!database) return undefined;
  return combineLatest([
    queryMyChannels(database).observeWithColumns(['mentions_count']),
    observeThreadMentionCount(database, { includeDmGm: true }),
  ]).subscribe(([myChannels, threadMentionCount]) => callback(serverUrl, { myChannels, threadMentionCount }));
}

/** Muted channels count too. */
export async function getTotalMentionsForServer(serverUrl: string): Promise<number> {
  const database = databaseOf(serverUrl);
  if (!database) return 0;
  const channels = await queryMyChannels(database)
    .extend(where('mentions_count', gt(0)))
    .fetchValues('mentions_count');
  const threadMentions = (await getIsCRTEnabled(database)) ? await countThreadMentions(database) : 0;
  return channels.reduce((sum, { mentions_count }) => sum + Number(mentions_count), threadMentions);
}

/** Threads of direct and group messages belong to no team: they are counted with the first. */
async function countThreadMentions(database: Database): Promise<number> {
  let total = 0;
  for (const [index, teamId] of (await queryMyTeams(database).fetchIds()).entries()) {
    const threads = await queryThreads(database, { teamId, includeDmGm: index === 0 })
      .extend(where('unread_mentions', gt(0)))
      .fetchValues('unread_mentions');
    total = threads.reduce((sum, { unread_mentions }) => sum + Number(unread_mentions), total);
  }
  return total;
}
