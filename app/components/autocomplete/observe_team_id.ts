import { distinctUntilChanged, type Observable, of, switchMap } from 'rxjs';
import type { Database } from '@/database/objects/database';
import { observeChannel } from '@/database/queries/channel';
import { observeCurrentTeamId } from '@/database/queries/system';

export interface SearchContext {
  database: Database;
  channelId?: string;
  teamId?: string;
}

/** Observes the team in which to search: the channel's team, else `teamId`, else the current team. */
export const observeTeamId = ({ database, channelId, teamId }: SearchContext): Observable<string> =>
  observeChannel(database, channelId ?? '').pipe(
    switchMap((channel) => {
      const known = channel?.teamId || teamId;
      return known ? of(known) : observeCurrentTeamId(database);
    }),
    distinctUntilChanged(),
  );
