import { combineLatest, distinctUntilChanged, map, type Observable } from 'rxjs';
import type { PostModel } from '@/database/models/post';
import type { Database } from '@/database/objects/database';
import { observeChannel } from '@/database/queries/channel';
import { observeCurrentTeamId } from '@/database/queries/system';

/** The team of the post's channel; for a direct or group message, or a channel that isn't stored, the current one. */
export const observePostTeamId = (database: Database, { channelId }: PostModel): Observable<string> =>
  combineLatest([observeChannel(database, channelId), observeCurrentTeamId(database)]).pipe(
    map(([channel, currentTeamId]) => channel?.teamId || currentTeamId),
    distinctUntilChanged(),
  );
