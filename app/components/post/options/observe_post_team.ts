import { combineLatest, distinctUntilChanged, map, type Observable } from 'rxjs';
import type { PostModel } from '@/database/models/post';
import type { Database } from '@/database/objects/database';
import { observeChannel } from '@/database/queries/channel';
import { observeCurrentTeamId } from '@/database/queries/system';

/** Observes the team of the post's channel, or the current team if the channel has none or isn't in the database. */
export const observePostTeamId = (database: Database, { channelId }: PostModel): Observable<string> =>
  combineLatest([observeChannel(database, channelId), observeCurrentTeamId(database)]).pipe(
    map(([channel, currentTeamId]) => channel?.teamId || currentTeamId),
    distinctUntilChanged(),
  );
