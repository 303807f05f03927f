import { combineLatest, distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import { VL_TABLES } from '@/constants/database';
import type { TeamModel } from '@/database/models/team';
import type { Database } from '@/database/objects/database';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observeCurrentTeamId } from '@/database/queries/system';
import { observeSortedJoinedTeams, queryJoinedTeams } from '@/database/queries/team';
import { observeUnsentTeams } from '@/database/queries/unsent';

const { CHANNEL, MY_CHANNEL, MY_CHANNEL_SETTINGS, POST, THREAD } = VL_TABLES.SERVER;

/** The unread channels and threads of a team, except muted channels. */
export interface TeamNews {
  mentions: number;
  /** Also if a message there couldn't be sent. */
  isUnread: boolean;
}

/** The user's teams in the user's order, and what is unread in them. A few streams serve any number of teams. */
export const observeTeams = (database: Database) => ({
  currentTeamId: observeCurrentTeamId(database).pipe(distinctUntilChanged()),
  news: observeNews(database),
  teams: combineLatest([
    observeSortedJoinedTeams(database),
    queryJoinedTeams(database).observeWithColumns(['last_team_icon_updated_at']),
  ]).pipe(map(([teams]): TeamModel[] => teams)),
});

/** What is unread, by team id. */
const observeNews = (database: Database): Observable<ReadonlyMap<string, TeamNews>> =>
  combineLatest([observeUnreadChannels(database), observeThreadMentions(database), observeUnsentTeams(database)]).pipe(
    map(([channels, threads, unsent]) => {
      const news = new Map<string, TeamNews>();
      for (const { team_id, mentions, unread } of channels) news.set(team_id, { mentions, isUnread: unread > 0 });
      for (const { team_id, mentions } of threads) {
        const inChannels = news.get(team_id) ?? { mentions: 0, isUnread: false };
        news.set(team_id, { ...inChannels, mentions: inChannels.mentions + mentions });
      }
      for (const id of unsent) news.set(id, { mentions: news.get(id)?.mentions ?? 0, isUnread: true });
      return news;
    }),
  );

const observeUnreadChannels = (database: Database) =>
  database
    .observeSelect<{ team_id: string; mentions: number; unread: number }>(
      `select c.team_id, sum(m.mentions_count) as mentions, max(m.is_unread) as unread
       from MyChannel m join Channel c on c.id = m.id left join MyChannelSettings s on s.id = m.id
       where (m.is_unread or m.mentions_count > 0) and c.delete_at = 0 and c.team_id <> ''
         and coalesce(s.notify_props, '') not like '%"mark_unread":"mention"%'
       group by c.team_id`,
      [],
      {
        [MY_CHANNEL]: ['is_unread', 'mentions_count'],
        [CHANNEL]: ['delete_at', 'team_id'],
        [MY_CHANNEL_SETTINGS]: ['notify_props'],
      },
    )
    .pipe(distinctUntilChanged(isSame));

/** With collapsed threads, mentions in replies are counted with the threads instead of the channels. */
const observeThreadMentions = (database: Database) =>
  observeIsCRTEnabled(database).pipe(
    switchMap((isEnabled) =>
      isEnabled
        ? database.observeSelect<{ team_id: string; mentions: number }>(
            `select c.team_id, sum(t.unread_mentions) as mentions
             from Thread t join Post p on p.id = t.id join Channel c on c.id = p.channel_id
             where t.unread_mentions > 0 and t.unread_replies > 0 and t.reply_count > 0 and t.is_following
               and c.delete_at = 0 and c.team_id <> ''
             group by c.team_id`,
            [],
            {
              [THREAD]: ['is_following', 'reply_count', 'unread_mentions', 'unread_replies'],
              [POST]: ['channel_id'],
              [CHANNEL]: ['delete_at', 'team_id'],
            },
          )
        : of([]),
    ),
    distinctUntilChanged(isSame),
  );

const isSame = <T>(last: T, next: T) => JSON.stringify(last) === JSON.stringify(next);
