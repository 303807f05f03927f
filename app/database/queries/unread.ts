/**
 * Subscriptions to what is unread on a server. Each badge decides what it counts of that: most ignore muted channels,
 * as `server_unreads.ts` does.
 */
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
import { observeUnsentTeams } from './unsent';

export interface ServerMentions {
  /** Channels that have unread messages or mentions and aren't archived. */
  myChannels: MyChannelModel[];
  threadMentionCount: number;
}

export interface ServerUnreadAndMentions extends ServerMentions {
  /** Notification settings of muted channels, by channel id. */
  settings: Record<string, Partial<ApiChannelNotifyProps> | undefined>;
  threadUnreads: boolean;
  /** Whether a message couldn't be sent. */
  hasUnsent: boolean;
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

/** Returns undefined when the server's database isn't open. */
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
    observeUnsentTeams(database),
  ])
    .pipe(
      map(([myChannels, settings, { unreads, mentions }, unsent]) => ({
        myChannels,
        settings,
        threadUnreads: unreads,
        threadMentionCount: mentions,
        hasUnsent: unsent.size > 0,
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

/**
 * Counts the mentions on a server, those in muted channels too. Mentions in threads only count while the user is in a
 * team.
 * @public
 */
export async function getTotalMentionsForServer(serverUrl: string): Promise<number> {
  const database = databaseOf(serverUrl);
  if (!database) return 0;
  const myChannels = await queryMyChannels(database).fetchValues('mentions_count');
  const inThreads = (await getIsCRTEnabled(database)) ? await countThreadMentions(database) : 0;
  return myChannels.reduce((sum, { mentions_count }) => sum + Number(mentions_count), inThreads);
}

/** Direct and group messages belong to no team: their threads are counted with the first one. */
async function countThreadMentions(database: Database): Promise<number> {
  const teamIds = await queryMyTeams(database).fetchIds();
  const threads = await Promise.all(
    teamIds.map((teamId, at) =>
      queryThreads(database, { teamId, includeDmGm: at === 0 }).fetchValues('unread_mentions'),
    ),
  );
  return threads.flat().reduce((sum, { unread_mentions }) => sum + Number(unread_mentions), 0);
}
