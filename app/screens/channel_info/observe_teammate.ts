import { combineLatest, distinctUntilChanged, map, of, switchMap } from 'rxjs';
import { General } from '@/constants';
import type { Database } from '@/database/objects/database';
import { observeChannel } from '@/database/queries/channel';
import { observeCurrentUserId } from '@/database/queries/system';
import { observeUser } from '@/database/queries/user';
import { getUserIdFromChannelName } from '@/utils/user/user';

/** The other user of a direct message; undefined in any other channel. */
export const observeTeammate = (database: Database, channelId: string) =>
  combineLatest([observeChannel(database, channelId), observeCurrentUserId(database)]).pipe(
    map(([channel, myId]) =>
      channel?.type === General.DM_CHANNEL ? getUserIdFromChannelName(myId, channel.name) : '',
    ),
    distinctUntilChanged(),
    switchMap((userId) => (userId ? observeUser(database, userId) : of(undefined))),
  );
