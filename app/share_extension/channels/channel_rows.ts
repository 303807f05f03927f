/** What the lists of channels show. All of it comes from the store; no server is asked. */
import { combineLatest, map, type Observable, of, switchMap } from 'rxjs';
import { General } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import { queryChannelMembers, queryMyRecentChannels } from '@/database/queries/channel';
import {
  observeArchiveChannelsByTerm,
  observeChannelsByName,
  retrieveChannels,
} from '@/database/queries/channel_search';
import { observeCurrentUserId } from '@/database/queries/system';
import { observeUser } from '@/database/queries/user';
import { findChannels, MAX_RESULTS, observeTeamNames, ofJoinedTeams } from '@/screens/find_channels/found';
import { sortChannelsByDisplayName } from '@/utils/channel/channel';
import { getUserIdFromChannelName } from '@/utils/user/user';

export interface ChannelRow extends Pick<ChannelModel, 'id' | 'displayName' | 'type' | 'shared'> {
  isArchived: boolean;
  /** The direct message with oneself. */
  isOwn: boolean;
  /** How many people are in a group message, the user included. */
  membersCount: number;
  teammate?: UserModel;
  teamName?: string;
}

/** The channels that were viewed last, the latest first. */
export function observeRecentRows(database: Database): Observable<ChannelRow[]> {
  const channels = queryMyRecentChannels(database, MAX_RESULTS)
    .observeWithColumns(['last_viewed_at'])
    .pipe(switchMap((memberships) => retrieveChannels(database, memberships, { orderedByLastViewedAt: true })));
  return observeRows(database, ofJoinedTeams(database, channels));
}

/** Channels with this name, those that begin with the term, that contain it, then archived ones, until the list is full. */
export function observeFoundRows(database: Database, term: string, locale: string): Observable<ChannelRow[]> {
  const archived = observeArchiveChannelsByTerm(database, term, MAX_RESULTS).pipe(
    switchMap((memberships) => retrieveChannels(database, memberships)),
    map((channels) => channels.toSorted((one, other) => sortChannelsByDisplayName(locale, one, other))),
  );
  const named = observeChannelsByName(database, term).pipe(
    map((channels) => channels.filter(({ deleteAt }) => !deleteAt)),
  );
  const groups = combineLatest([
    ofJoinedTeams(database, named),
    findChannels(database, term, { matchStart: true }),
    findChannels(database, term, { matchStart: false }),
    archived,
  ]);
  return observeRows(database, groups.pipe(map(joinGroups)));
}

/** The names of the teams by id. Empty for someone who has only one team, since the rows needn't name it then. */
export const observeShownTeamNames = (database: Database): Observable<ReadonlyMap<string, string>> =>
  observeTeamNames(database).pipe(map((names) => (names.size > 1 ? names : new Map())));

function joinGroups(groups: ChannelModel[][]) {
  const channels: ChannelModel[] = [];
  for (const group of groups) if (channels.length < MAX_RESULTS) channels.push(...group);
  return [...new Map(channels.map((channel) => [channel.id, channel])).values()].slice(0, MAX_RESULTS + 1);
}

const observeRows = (database: Database, lists: Observable<ChannelModel[]>) =>
  combineLatest([lists, observeCurrentUserId(database), observeShownTeamNames(database)]).pipe(
    switchMap(([channels, userId, teamNames]) => {
      const rows = channels.map((channel) =>
        observeRow(database, channel, { userId, teamName: teamNames.get(channel.teamId) }),
      );
      return rows.length ? combineLatest(rows) : of([]);
    }),
  );

function observeRow(
  database: Database,
  channel: ChannelModel,
  { userId, teamName }: { userId: string; teamName?: string },
) {
  const { id, displayName, type, shared } = channel;
  const teammateId = type === General.DM_CHANNEL ? getUserIdFromChannelName(userId, channel.name) : undefined;
  return combineLatest({
    teammate: teammateId ? observeUser(database, teammateId) : of(undefined),
    membersCount: type === General.GM_CHANNEL ? queryChannelMembers(database, id).observeCount() : of(0),
  }).pipe(
    map(
      (members): ChannelRow => ({
        ...{ id, displayName, type, shared, teamName },
        isArchived: channel.deleteAt > 0,
        isOwn: teammateId === userId,
        ...members,
      }),
    ),
  );
}
